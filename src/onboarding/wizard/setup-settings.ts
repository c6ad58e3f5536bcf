/*
 * Gathers the documentation link, the demo hub and the SSH connection that the wizard offers as
 * presets. Apart from the port, which is fixed, each value comes from a global constant if one is
 * defined when the module loads, and from a fallback otherwise.
 */
import { ENVIRONMENT } from '../../core/environment';

/**
 * These names may not exist at run time, because a declaration emits no code. Hence the typeof
 * test before each use: it yields 'undefined' for an unknown name, where reading it would throw.
 */
declare const VESK_DOCS_URL: string;
declare const VESK_DEMO_ID: string;
declare const VESK_DEMO_NAME: string;
declare const VESK_DEMO_LOGIN: string;
declare const VESK_DEMO_KEY: string;
declare const VESK_SSH_HOST: string;
declare const VESK_SSH_USER: string;
declare const VESK_SSH_PASSWORD: string;

/** What the set-up wizard proposes. Fixed when the program is built. */
export interface SetupSettings {
  documentation: string;
  /** A hub in the cloud that everybody may try. */
  demo: { id: string; name: string; login: string; key: string };
  ssh: { host: string; port: number; username: string; password: string };
}

export const SETUP_SETTINGS: SetupSettings = {
  documentation:
    typeof VESK_DOCS_URL !== 'undefined' ? VESK_DOCS_URL : `${ENVIRONMENT.main_url}/docs/getting-started`,
  demo: {
    id: typeof VESK_DEMO_ID !== 'undefined' ? VESK_DEMO_ID : 'vesk-CCFC97',
    name: typeof VESK_DEMO_NAME !== 'undefined' ? VESK_DEMO_NAME : 'DEMO',
    login: typeof VESK_DEMO_LOGIN !== 'undefined' ? VESK_DEMO_LOGIN : 'demo',
    key: typeof VESK_DEMO_KEY !== 'undefined' ? VESK_DEMO_KEY : '',
  },
  ssh: {
    host: typeof VESK_SSH_HOST !== 'undefined' ? VESK_SSH_HOST : '192.168.1.151',
    port: 22,
    username: typeof VESK_SSH_USER !== 'undefined' ? VESK_SSH_USER : '',
    password: typeof VESK_SSH_PASSWORD !== 'undefined' ? VESK_SSH_PASSWORD : '',
  },
};

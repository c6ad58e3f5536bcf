export interface Plugin {
  id: string;
  name: string;
  version: string;
  /** The installed version; anything but a text means that it is not there. */
  installed?: unknown;
  description?: string;
  changelog?: string;
  /** What the plan does with it. */
  action?: PluginAction;
  expanded?: boolean;
}

export interface PluginInstallItem {
  id: string;
  status: 'pending' | 'installing' | 'installed' | 'failed';
  error?: string;
}

export interface PluginCatalog {
  environment: string;
  branches?: Record<string, Plugin[]>;
  plugins: Plugin[];
  enabled?: boolean;
  /** What became of the last run. */
  installation?: PluginInstallItem[];
}

/** The hub's numbers; each status has its own text. */
export enum PluginAction {
  none = 0,
  install = 1,
  update = 2,
  delete = 3,
  latest = 4,
}

export const isInstalled = ({ installed }: Plugin): boolean => typeof installed === 'string';

export function actionOf(plugin: Plugin, wanted: boolean): PluginAction {
  if (!wanted) return isInstalled(plugin) ? PluginAction.delete : PluginAction.none;
  if (!isInstalled(plugin)) return PluginAction.install;
  return plugin.installed === plugin.version ? PluginAction.latest : PluginAction.update;
}

/** What the hub is asked to do: every plugin on show, whatever happens to it. */
export const installPlan = (plugins: readonly Plugin[], enabled: boolean, environment: string) => ({
  plugins: Object.fromEntries(plugins.map(({ id, action }) => [id, { action }])),
  enabled,
  environment,
});

export const pendingItems = (plugins: readonly Plugin[]): PluginInstallItem[] =>
  plugins
    .filter(({ action }) => action === PluginAction.install || action === PluginAction.update)
    .map(({ id }) => ({ id, status: 'pending' }));

export const isOver = ({ status }: PluginInstallItem): boolean =>
  status === 'installed' || status === 'failed';

/** A hub that does not say what became of each plugin shows it by the versions that it has now. */
export function confirmed(
  items: readonly PluginInstallItem[],
  { plugins }: PluginCatalog,
): PluginInstallItem[] {
  return items.map((item) => {
    const plugin = plugins?.find(({ id }) => id === item.id);
    return plugin && plugin.installed === plugin.version ? { ...item, status: 'installed' } : item;
  });
}

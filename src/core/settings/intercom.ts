/** A device, and the function of it that is meant: a function's type, which is also a field of the live status. */
export interface IntercomReference {
  ident: string;
  capability: string;
}

/** How the hub's door is reached; every field may be missing. */
export interface IntercomSettings {
  open_device?: string;
  sip_host?: string;
  sip_port?: number | string;
  sip_login?: string;
  sip_password?: string;
  /** In place of the two above, for clients such as this one. */
  sip_client_login?: string;
  sip_client_password?: string;
  wss_host?: string;
  wss_port?: number | string;
  wss_path?: string;
  intercom_accept?: IntercomReference;
  intercom_reject?: IntercomReference;
  intercom_call?: IntercomReference;
  camera_ident?: string;
}

/** Whether the door calls by telephone: only then there are tones that could open it. */
export const hasSip = (settings: IntercomSettings | null | undefined): boolean =>
  (['sip_host', 'sip_login', 'sip_password', 'sip_port', 'wss_host', 'wss_port'] as const).every(
    (field) => settings?.[field],
  );

/** Whether there is something to look at, or to answer. */
export const hasIntercom = (settings: IntercomSettings | null | undefined): boolean =>
  hasSip(settings) || Boolean(settings?.intercom_call);

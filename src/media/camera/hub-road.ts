import { ENVIRONMENT, isCloudAddress } from '../../core/environment';
import type { UiService } from '../../core/ui/ui.service';
import type { HubRoad } from './camera.model';

/** A saved address may be the cloud's own: then nothing is reached directly. */
export const isSavedHubAddress = (url: string | undefined): boolean => Boolean(url && !isCloudAddress(url));

export function hubRoad({ socket, servers, backend, storage }: UiService): HubRoad {
  const savedUrl = servers.defaultUrl;
  return {
    isDirect: socket.protoLocal && isSavedHubAddress(savedUrl),
    savedUrl,
    externalUrl: socket.externalUrl,
    token: backend.token,
    hubId: storage.server_id,
  };
}

/** Where the hub lays a camera's live stream. Only newer hubs do so at their address from outside. */
export function playlistAddress(ui: UiService, ident: string): string {
  const { protoLocal, externalUrl } = ui.socket;
  const savedUrl = ui.servers.defaultUrl;
  if (ui.checkServerVersion('>=1.1.219') && externalUrl && !hubRoad(ui).isDirect) {
    const useHubUrl = protoLocal && savedUrl !== ENVIRONMENT.main_url;
    return ui.getUrl(ident, 'stream', 'main.m3u8', true, useHubUrl);
  }
  const base = protoLocal ? savedUrl : ENVIRONMENT.main_url;
  const { token } = ui.backend;
  return `${base}/stream/${ident}/main.m3u8?token=${token ?? ''}&server_id=${ui.storage.server_id ?? ''}`;
}

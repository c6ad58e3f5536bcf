/*
 * Builds the traits of a camera: its live preview, its kept pictures, and the switches and choices
 * of its device screen. The preview and snapshot commands leave the status alone and answer
 * instead: `result` hands something back to the caller, `event` sends something out. `camera`
 * gives a list, since `snapshots`, `power`, `toggle` and `choice` each add a trait of their own.
 * The preview asks `shows` anew for each picture it sends, while `snapshots` gets the scene that
 * holds when the list is built.
 */
import type { Trait } from '../device';
import { drawings, look, SCENE_NAMES, type Scene } from '../scenes';
import { text } from '../text';
import { anything, oneOf } from '../values';
import { choice, power, toggle } from './basics';

/** The ident of a camera's pictures. */
export const streamIdent = (ident: string): string => ident.replace(':', '_');

/** A picture that was kept: its folder says what is on it, the end of its name which of the two drawings it is. */
function picture(path: string, otherwise: Scene): string {
  // The first known scene whose name is a whole folder of the path wins; with none, `otherwise` is
  // drawn. The slashes on both sides keep a name from matching inside a longer one.
  const name = SCENE_NAMES.find((known) => path.includes(`/${known}/`)) ?? otherwise;
  return drawings(name)[path.endsWith('-2.jpg') ? 1 : 0];
}

/** Keeps pictures of what it saw, each with a drawing that marks the find. */
export function snapshots(shows: Scene): Trait {
  const mark =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 480 270"><rect x="215" y="203" width="52" height="18" fill="none" stroke="#6AD895" stroke-width="2"/></svg>';
  return {
    commands: {
      snapshot: {
        check: (value) =>
          typeof value === 'string' && value ? null : 'the value must be the path of a picture',
        run: () => ({}),
        result: (_, path) => ({
          snapshot: String(path).endsWith('.json')
            ? btoa(JSON.stringify({ svg: mark }))
            : picture(String(path), shows),
        }),
      },
    },
  };
}

export interface CameraOptions {
  view?: 'camera' | 'camera-hls';
  position?: number;
  turns?: boolean;
  light?: boolean;
  lock?: boolean;
  /** Its name on the recorder that the hub relays: the live picture comes from there. */
  recorder?: string;
}

/** @param shows what it looks at, at the moment */
export function camera(shows: () => Scene, options: CameraOptions = {}): Trait[] {
  const { view = 'camera', position, turns = false, light = false, lock = false, recorder } = options;
  // The arrows become commands only for a camera that turns; otherwise the list is empty and adds
  // none.
  const arrows = turns ? ['left', 'right', 'up', 'down'] : [];
  return [
    {
      shows,
      status: {
        format: 'hls',
        light_switch: light,
        lock_switch: lock,
        light: false,
        ...(recorder && { frigate_proxy_path: '/live/cam', frigate_identifier: recorder }),
      },
      tile: { camera_position: position, params: { support_ptz: turns } },
      functions: [{ type: 'camera', view, title: text('Видео', 'Video') }],
      commands: {
        preview: {
          check: oneOf('get-image', 'get-image-ws', 'subscribe', 'unsubscribe'),
          run: () => ({}),
          result: ({ ident }, value) => {
            // Only 'get-image' is answered here. The other three values get null, and `event`
            // sends the picture for two of them.
            if (value !== 'get-image') return null;
            // Read once, so that the time in the path and `preview_time` agree.
            const time = Date.now();
            return { preview_url: `/preview/${streamIdent(ident)}/${time}.jpeg`, preview_time: time };
          },
          event: ({ ident }, value) =>
            value === 'get-image-ws' || value === 'subscribe'
              ? {
                  name: 'video',
                  payload: { ident: streamIdent(ident), counter: Date.now(), data: look(shows()) },
                }
              : null,
        },
        light: { check: anything, run: (_, status) => ({ light: !status['light'] }) },
        lock: { check: anything, run: () => ({ unlocked_at: Date.now() }) },
        format: {
          check: oneOf(null, undefined, 'hls', 'mjpeg'),
          // Null and undefined pass the check but keep the format as it is.
          run: (value) => (value ? { format: value } : {}),
        },
        channel: { check: oneOf(1, 2), run: (channel) => ({ channel }) },
        ...Object.fromEntries(arrows.map((arrow) => [arrow, { check: anything, run: () => ({}) }])),
      },
    },
    snapshots(shows()),
    power(true),
    toggle('night_mode', false, text('Ночной режим', 'Night mode')),
    choice('channel', 1, text('Качество', 'Quality'), [
      { value: 1, title: text('Высокое', 'High') },
      { value: 2, title: text('Среднее', 'Medium') },
    ]),
  ];
}

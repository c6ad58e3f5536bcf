/** What the parts of a camera have to tell it; the camera's player sends it on. */
export interface CameraCommand {
  command: string;
  value?: unknown;
  id?: string;
  data?: Record<string, unknown>;
}

/** What there is to choose by. Browsers leave the labels empty until the user has allowed the camera. */
export type Camera = Pick<MediaDeviceInfo, 'deviceId' | 'label'>;

/** The camera on the back of a phone; else the last one. */
export const rearCamera = <T extends Camera>(cameras: readonly T[]): T | undefined =>
  cameras.find(({ label }) => /back|rear/i.test(label)) ?? cameras.at(-1);

export const pickPreferredDevice = <T extends Camera>(
  cameras: readonly T[],
  wanted?: string,
): T | undefined => (wanted && cameras.find(({ deviceId }) => deviceId === wanted)) || rearCamera(cameras);

export const listCameras = async (): Promise<MediaDeviceInfo[]> =>
  (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === 'videoinput');

/** Asks the user for the camera, once for all cameras. Rejects without permission, and where there is none. */
export async function allowCamera(): Promise<void> {
  if (!navigator.mediaDevices) throw new Error('There is no camera here');
  const stream = await navigator.mediaDevices.getUserMedia({ video: true });
  for (const track of stream.getTracks()) track.stop();
}

/** Whether ffmpeg is there, or could be installed. */
export function ffmpeg(): boolean;

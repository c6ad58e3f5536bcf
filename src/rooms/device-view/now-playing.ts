/**
 * Brings a model's raw value into the title, artist and cover that the screen shows, and joins
 * titles given as lists.
 */
export interface NowPlaying {
  title: string;
  artist: string;
  cover: string | null;
}

/** A cover is a picture from anywhere, but never a script. */
const isPicture = (address: unknown): address is string =>
  typeof address === 'string' && /^(https?:|data:image\/|\/)/i.test(address);

/**
 * A bare "Radio" becomes the title alone; null gives empty texts, and an unaccepted cover becomes
 * null.
 */
export function nowPlaying(value: unknown): NowPlaying {
  if (value === null || typeof value !== 'object')
    return { title: String(value ?? ''), artist: '', cover: null };
  const { title, artist, cover } = value as Record<string, unknown>;
  return { title: String(title ?? ''), artist: String(artist ?? ''), cover: isPicture(cover) ? cover : null };
}

export const titleText = (title: string | string[] | undefined): string => [title ?? ''].flat().join(' ');

/** The scheme of the application's own files, as in capacitor.config.ts. */
export const SCHEME = 'vesk';

export const HOME = `${SCHEME}://app/`;

const schemeOf = (address: string): string => {
  try {
    return new URL(address).protocol;
  } catch {
    return '';
  }
};

/** The scheme is compared, not searched for: any address can hold its name somewhere. */
export const isOwn = (address: string): boolean => schemeOf(address) === `${SCHEME}:`;

/** What may be handed to the computer's browser; other schemes start other programs. */
export const isWeb = (address: string): boolean => ['http:', 'https:'].includes(schemeOf(address));

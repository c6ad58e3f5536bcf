/** The path of the system's Chromium. Ends the program when there is none. */
export function chromium(): string;

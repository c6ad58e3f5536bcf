/** How the demo home can be told to misbehave. */
export interface Controls {
  /** The hub's computer is off: nothing answers at its address, and the relay does not reach it. */
  hubAway: boolean;
  /** What the next authentications are answered with; null lets everybody in. */
  refuse: 'TokenExpiredError' | 'JsonWebTokenError' | null;
  /** The cloud takes requests and never answers. */
  cloudSilent: boolean;
  /** A new device must wait for the administrator. */
  approval: boolean;
  /** Replies that come late, or never: the path of a call or the name of an event, and milliseconds or "lost". */
  delays: { match: string; delay: number | 'lost' }[];
}

export const newControls = (): Controls => ({
  hubAway: false,
  refuse: null,
  cloudSilent: false,
  approval: false,
  delays: [],
});

/** Answers now, later, or not at all. */
export function answerWhen(controls: Controls, name: string, answer: () => void): void {
  const delay = controls.delays.find(({ match }) => name.includes(match))?.delay;
  if (delay === 'lost') return;
  if (delay) setTimeout(answer, delay);
  else answer();
}

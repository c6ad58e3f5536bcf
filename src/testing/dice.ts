import { seeded } from '../../demo/home/random';

/** For tests that walk through many cases: the same throws for the same seed, so that a walk that fails can be repeated. */
export class Dice {
  private readonly random;

  constructor(seed: number) {
    this.random = seeded(seed);
  }

  /** From 0 up to, but not including, the number of sides. */
  roll(sides: number): number {
    return Math.floor(this.random() * sides);
  }

  chance(share: number): boolean {
    return this.random() < share;
  }

  oneOf<T>(list: readonly T[]): T {
    return list[this.roll(list.length)];
  }
}

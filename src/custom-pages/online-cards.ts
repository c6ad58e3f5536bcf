import type { CustomSetting } from '../core/records/hub';
import { allCards, type OfflineHub } from './offline-work';
import { sameId, type CustomItem } from './records';
import { changedFields, changeOf, likeness } from './sending';

type Values = Record<string, unknown>;

/** Saves the cards of a list that needs a connection, and makes new ones once. */
export class OnlineCards {
  /** A new card whose save had no answer, and what the list showed before. */
  private unanswered?: { card: CustomItem; data: Values; known: readonly CustomItem[] };

  constructor(
    private readonly hub: Pick<OfflineHub, 'list' | 'save'>,
    /** Tells the user when nobody answers. */
    private readonly saving: <T>(answer: Promise<T>) => Promise<T>,
  ) {}

  /** `hasChanged`: others have changed the list since the card was opened; what they did to it stays. */
  async save(
    card: CustomItem,
    data: Values,
    setting: CustomSetting,
    known: readonly CustomItem[],
    hasChanged: boolean,
  ) {
    const look = () => this.saving(allCards(this.hub, setting));
    const isKnown = ({ id }: CustomItem) => sameId(id, card.id);
    try {
      // The hub may have it all the same.
      if (this.unanswered?.card === card) card.id ??= this.findUnanswered(await look());
      const now = hasChanged && card.id ? (await look()).find(isKnown) : undefined;
      const change = now ? changeOf(data, changedFields(card, data), now) : data;
      if (!change) return;
      const value = { id: card.id, custom_data_id: setting.id, data: change };
      const answer = this.saving(this.hub.save({ ident: setting.ident, value }));
      await answer.catch((failure: unknown) => {
        if (!failure && !card.id) this.unanswered = { card, data, known };
        throw failure;
      });
    } catch (failure) {
      throw failure ?? { told: true };
    }
  }

  private findUnanswered(cards: readonly CustomItem[]): CustomItem['id'] {
    const { data, known } = this.unanswered!;
    const isIt = (card: CustomItem) =>
      likeness(card, data) === Object.keys(data).length && !known.some(({ id }) => sameId(id, card.id));
    return cards.find(isIt)?.id;
  }
}

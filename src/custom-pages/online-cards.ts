import type { CustomSetting } from '../core/records/hub';
import { allCards, type OfflineHub } from './offline-work';
import type { CustomItem } from './records';
import { hasValues } from './sending';

type Values = Record<string, unknown>;

/** Saves the cards of a list that needs a connection, and makes new ones once. */
export class OnlineCards {
  /** A new card that has been sent: after a lost answer the hub may have it all the same. */
  private sent?: { card: CustomItem; data: Values };

  constructor(
    private readonly hub: Pick<OfflineHub, 'list' | 'save'>,
    /** Tells the user when nobody answers. */
    private readonly saving: <T>(answer: Promise<T>) => Promise<T>,
  ) {}

  async save(card: CustomItem, data: Values, setting: CustomSetting): Promise<void> {
    const { sent } = this;
    try {
      if (sent?.card === card && !card.id) {
        const cards = await this.saving(allCards(this.hub, setting));
        card.id = cards.find((one) => hasValues(one, sent.data))?.id;
      }
      if (!card.id) this.sent = { card, data };
      const value = { id: card.id, custom_data_id: setting.id, data };
      await this.saving(this.hub.save({ ident: setting.ident, value }));
    } catch (failure) {
      throw failure ?? { told: true };
    }
  }
}

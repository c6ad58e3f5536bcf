/*
 * Fills in a form without the mouse: it picks an option, types an address, then opens and leaves a
 * sheet. After each step the focus has to be where the next key is expected.
 */
import assert from 'node:assert/strict';
import type { Journey } from '../run';
import { open } from './open';

export const journeys: Journey[] = [
  {
    name: 'a form is filled in with the keyboard alone',
    async run({ page, base }) {
      await open(page, base, 'form');
      const form = page.locator('app-form').first();
      const select = form.locator('app-select .field');
      // Looked up anew at each use, so it follows the focus from field to field.
      const focused = form.locator(':focus');
      const press = async (...keys: string[]): Promise<void> => {
        for (const key of keys) await page.keyboard.press(key);
      };

      await select.getByRole('button').first().focus();
      await press('Enter');
      await form.locator('.option').first().waitFor();
      await press('Tab', 'Tab', 'Enter');
      await form.getByText('Адрес сервера').waitFor();
      assert.equal(await select.innerText(), 'Напрямую');
      // The list has gone, the focus has not.
      await press('Enter');
      await form.locator('.option').first().waitFor();
      // Tabbing past the options closes the list and lands in the address field, where the typing
      // goes.
      await press('Tab', 'Tab', 'Tab');
      await form.locator('.option').first().waitFor({ state: 'detached' });
      await page.keyboard.type('hub.local');
      assert.equal(await focused.inputValue(), 'hub.local');

      await press('Tab', 'Enter');
      const sheet = form.getByRole('dialog');
      await sheet.waitFor();
      await press('Escape');
      await sheet.waitFor({ state: 'detached' });
      // Closing the sheet gives the focus back to the button that opened it.
      assert.match((await focused.getAttribute('aria-label')) ?? '', /^Период: /);
    },
  },
];

/*
 * Leads from a new or known hub to a working connection. A hub on its own Wi-Fi is searched for
 * and given the home's network; saved and discovered hubs are listed; the last form pairs with the
 * one chosen. The steps pass the hub on in two ways: through the stored identifier, which
 * prepare() reads, or through values set in the form beforehand, which the edit argument keeps
 * prepare() from overwriting. Both the list and the form end in the connect() of ConnectSteps,
 * unless a hub first wants an approval.
 */
import { connectionInputs, hubAddress } from '../../connections/server-inputs';
import { newConnectionKey } from '../../connections/pairing';
import type { HttpFailure } from '../../core/cloud/request.service';
import { ENVIRONMENT, isCloudAddress } from '../../core/environment';
import { parseUrl } from '../../core/helpers/url';
import { changeServers } from '../../core/servers/stored-servers';
import type { ConnectSteps } from './connect-steps';
import type { SetupEntry, SetupStep, StepArgument, Wizard } from './setup-step';

/**
 * Milliseconds, counted from the end of one attempt, so two questions to the hub never overlap.
 */
const NEXT_TRY = 3000;
/** A hub that leaves its own Wi-Fi for the home's is gone before it can answer. */
const SILENCE = 10_000;
/**
 * A number, while hubs go by text ids, so the strict comparisons below cannot mistake a hub for
 * this entry.
 */
const NEW_CONNECTION = -1;

/** Without a login, which could pose as the address. */
const addressOf = (url: string): string => parseUrl(url)?.origin ?? '';

/**
 * Resolves without a value, which handOverWifi reads as "no failure".
 */
const pause = (ms: number) => new Promise<void>((over) => setTimeout(over, ms));

/** A hub on its own Wi-Fi, the hubs of the home, and the pairing with one of them. */
export class HubSteps {
  constructor(
    private readonly wizard: Wizard,
    private readonly connecting: ConnectSteps,
  ) {}

  private get texts() {
    return this.wizard.ui.lcl.config;
  }

  steps(): SetupStep[] {
    const { config, menu, servers } = this.wizard.ui.lcl;
    const { id, name, url, email, key } = connectionInputs(this.wizard.ui.lcl);
    const title = config.hub_add_title;
    return [
      {
        id: 'hub_find',
        title,
        text: [],
        save: true,
        back: 'connect_select',
        skip: 'hub_add',
        load: () => this.explainSetupWifi(),
        next: () => this.find(),
      },
      {
        id: 'hub_wifi',
        title,
        text: [],
        inputs: [
          { name: 'ssid', type: 'text', title: config.hub_wifi_name, required: true },
          { name: 'password', type: 'password', title: config.hub_wifi_password, required: true },
        ],
        back: 'hub_find',
        skip: 'hub_add',
        load: () => void this.askForWifi(),
        next: () => this.handOverWifi(),
      },
      {
        id: 'hub_add',
        title: this.wizard.onlyChoosesHub ? menu.change_server : title,
        text: [],
        save: true,
        type: 'list',
        items: [],
        nextButton: false,
        back: 'hub_find',
        load: () => this.listHubs(),
        next: () => this.choose(),
      },
      {
        id: 'hub_save',
        title,
        text: [],
        inputs: [id, name, url, email, key, { name: 'active', title: servers.active, hidden: true }],
        back: () => {
          // Comes first because pairing may be waiting for an approval that has no time limit.
          this.wizard.stopWork();
          this.wizard.goNext('hub_add', 'hub_save');
        },
        load: (argument) => void this.prepare(argument),
        next: () => this.pair(),
      },
    ];
  }

  /**
   * Replaces text and style together: unless plain is passed, the look of a hub's own message does
   * not stay for the next text.
   */
  private say(id: SetupStep['id'], text: string, plain = false): void {
    Object.assign(this.wizard.getStep(id), { text: text ? [text] : [], plain });
  }

  // ——— a new hub on its own Wi-Fi

  private explainSetupWifi(): void {
    const { hub_welcome_text_0, hub_welcome_text_1, hub_welcome_text_2 } = this.texts;
    this.wizard.getStep('hub_find').text = [hub_welcome_text_0, hub_welcome_text_1, hub_welcome_text_2];
  }

  private find(): Promise<void> {
    const { wizard } = this;
    return wizard.whileLoading(async (wanted) => {
      this.say('hub_find', this.texts.hub_welcome_text_search);
      await wizard.storage.set('identifier', '');
      // Goes on until a hub is found or the step is left; there is no limit to the attempts.
      while (wanted()) {
        const hub = await this.askSetupWifi();
        // The step may have been left during the request, and a late answer must not move the
        // wizard.
        if (!wanted()) return;
        // Something else may answer at this address. Only an identifier such as vesk-1A ends the
        // search, and it is stored before going on because the pairing form starts with it.
        if (hub?.identifier?.startsWith('vesk-')) {
          await wizard.storage.set('identifier', hub.identifier);
          wizard.goNext(undefined, 'hub_find');
          return;
        }
        await pause(NEXT_TRY);
      }
    });
  }

  /** The hub on whose own Wi-Fi this device is; none where nobody answers. */
  private askSetupWifi(): Promise<{ identifier?: string } | null> {
    // Never rejects: a failure of whatever kind becomes null. The search takes that as "try
    // again", and handOverWifi as "the hub is gone".
    const { request } = this.wizard.backend;
    return request
      .get<{ identifier?: string }>(`${ENVIRONMENT.hub_url}/version`, { ignoreError: true })
      .catch(() => null);
  }

  private async askForWifi(): Promise<void> {
    this.say('hub_wifi', this.texts.hub_wifi_text_0);
    // The network's name from an earlier attempt. The password is not stored here and has to be
    // typed again.
    this.wizard.setFormValue('hub_wifi', 'ssid', (await this.wizard.storage.getString('ssid')) ?? '');
  }

  private handOverWifi(): Promise<void> {
    const { wizard } = this;
    const { ssid, password } = wizard.getForm('hub_wifi')!.value as { ssid: string; password: string };
    return wizard.whileLoading(async (wanted) => {
      this.say('hub_wifi', this.texts.hub_wifi_text_updating);
      // Before sending, so that the name is still there if the step has to be repeated.
      await wizard.storage.set('ssid', ssid);
      // Gives null when the hub took the order or can no longer be reached after a failure, and
      // the failure itself only if the hub still answers. It handles its own rejection, so the
      // race below cannot throw.
      const answer = wizard.backend.request
        .post(`${ENVIRONMENT.hub_url}/api/wi-fi`, { ssid, password }, { ignoreError: true })
        .then(
          () => null,
          // Where it is gone, the line went with it and not the order.
          async (failure: HttpFailure) => (await this.askSetupWifi()) && failure,
        );
      // Ten seconds of silence count as success, since pause brings no failure. A real failure in
      // that time wins the race and is reported.
      const failure = await Promise.race([answer, pause(SILENCE)]);
      if (!wanted()) return;
      this.say('hub_wifi', this.texts.hub_wifi_text_0);
      if (failure) wizard.report(failure);
      else wizard.goNext(undefined, 'hub_wifi');
    });
  }

  // ——— hubs of the home

  private get invitation(): string {
    const { onlyChoosesHub, ui } = this.wizard;
    return onlyChoosesHub ? ui.names.chooseHub : this.texts.hub_add_text_0;
  }

  private listHubs(): void {
    const { wizard } = this;
    const { lcl, servers } = wizard.ui;
    const step = wizard.getStep('hub_add');
    wizard.selected1 = undefined;
    this.say('hub_add', this.invitation);
    const saved = servers.items.map((item) => ({
      id: item.id,
      title: item.name,
      // A false copy from the cloud can have the home's name and address: the relay goes by the id.
      address: `${addressOf(item.url)}, ${item.id}`,
      item,
    }));
    // The saved hubs are there at once; those that watchHubs finds are added behind them as they
    // turn up.
    step.items = [{ id: NEW_CONNECTION, title: lcl.servers.adding }, ...saved];
    this.connecting.watchHubs((id, url) => {
      // Passes over a hub that is saved or was already found, so the first entry with an id stays.
      if (step.items!.some((entry) => entry.id === id)) return;
      // The item holds only an address and is no saved record, which is how choose() later tells a
      // found hub from a saved one.
      step.items = [...step.items!, { id, title: id, address: addressOf(url), item: { url } }];
    });
  }

  private async choose(): Promise<void> {
    const { wizard } = this;
    const { storage, ui } = wizard;
    const entry = wizard.selected1;
    if (!entry) return;
    // prepare() fills the form's id from this, so it has to be stored before the form opens.
    if (entry.id !== NEW_CONNECTION) await storage.set('identifier', entry.id);
    // The very record: a hub may be saved twice.
    const saved = ui.servers.items.find((record) => record === entry.item);
    if (!saved) {
      // A found hub brings its id and address into the form. The entry for a new connection has no
      // item and brings nothing.
      if (entry.item) this.connecting.setValues(String(entry.id), entry.title, entry.item.url, true);
      wizard.goNext(undefined, 'hub_add');
      return;
    }
    ui.servers.use(saved);
    await wizard.whileLoading(async (wanted) => {
      this.say('hub_add', this.texts.hub_add_text_connecting);
      await changeServers(storage, ui.servers);
      // A failed connection becomes false instead of an exception, so the code below still runs
      // and puts the invitation back.
      const connected = await this.connecting.connect().then(
        () => true,
        () => false,
      );
      if (!wanted()) return;
      this.say('hub_add', this.invitation);
      // On failure the list stays open for another choice. Otherwise a mere change of hub ends in
      // the rooms, and a full set-up goes on with the floors.
      if (!connected) wizard.reportSilence();
      else if (wizard.onlyChoosesHub) ui.showView('rooms');
      else wizard.goNext('zones_count', 'hub_add');
    });
  }

  /** The icon at the entry's end: the form opens with what is known of the hub. */
  edit(entry: SetupEntry): void {
    const { id, name, url, email, key } = entry.item ?? {};
    this.wizard.selected1 = entry;
    // Opens without the edit argument, so prepare() fills the form afresh.
    if (entry.id === NEW_CONNECTION) {
      this.wizard.goNext(undefined, 'hub_add');
      return;
    }
    // A found hub has no id in its item; the entry's own id is the hub's then.
    const hub = id ?? String(entry.id);
    // A key that is already known is kept, and only a hub without one gets a new key.
    this.connecting.setValues(hub, name ?? entry.title, url, true, email, key ?? newConnectionKey());
    this.wizard.goNext(undefined, 'hub_add', false, false, { edit: true });
  }

  // ——— pairing

  private async prepare(argument?: StepArgument): Promise<void> {
    const { wizard } = this;
    this.say('hub_save', this.texts.hub_save_text_0);
    wizard.setFormValue('hub_save', 'active', true);
    // The values are already set, by edit() or by the installer, and must not be replaced by a new
    // key and the stored names.
    if (argument?.edit) return;
    wizard.setFormValue('hub_save', 'key', newConnectionKey());
    wizard.setFormValue('hub_save', 'email', (await wizard.storage.getString('email')) ?? '');
    wizard.setFormValue('hub_save', 'id', (await wizard.storage.getString('identifier')) ?? '');
  }

  private pair(): Promise<void> {
    const { wizard } = this;
    const form = wizard.getForm('hub_save')!.value as Record<'id' | 'name' | 'url' | 'email' | 'key', string>;
    // From here on the record is used and not the form, so the greeting and the saved server have
    // the same address.
    const record = { ...form, id: form.id.trim(), url: hubAddress(form.url) };
    const { email, key, url } = record;
    return wizard.whileLoading(async (wanted) => {
      this.say('hub_save', this.texts.hub_add_save_params_title);
      let message: string | undefined;
      // Only a hub addressed directly is greeted first. For a cloud address the message stays
      // undefined and the connection is tried at once.
      if (!isCloudAddress(url)) {
        try {
          const reply = await wizard.backend.hello(`${url}/api`, { email, key });
          message = (reply as { message?: string } | null)?.message;
        } catch {
          // The notice says why.
          if (wanted()) this.say('hub_save', '');
          return;
        }
      }
      if (!wanted()) return;
      // Only after the greeting went through: a hub that refused or did not answer is not
      // activated.
      await this.connecting.activate(record, true);
      try {
        // A message in the reply means that somebody has to let this user in first; without one
        // the connection can be made now.
        if (message) await this.waitForApproval(message);
        else await this.connecting.connect();
      } catch {
        if (!wanted()) return;
        this.say('hub_save', this.texts.hub_save_text_0);
        wizard.reportSilence();
        return;
      }
      if (wanted()) wizard.goNext(undefined, 'hub_save');
    });
  }

  /** The hub's administrator lets a new user in: that may take as long as it takes. */
  private async waitForApproval(message: string): Promise<void> {
    this.say('hub_save', message, true);
    // Starts listening before setServer opens the way, or an approval that comes at once could be
    // missed.
    const approved = this.connecting.nextAuthentication();
    this.wizard.ui.setServer();
    await approved;
    await this.connecting.updateUsers();
  }
}

import { LOCALIZATION_EN } from '../../assets/texts/en';
import type { BiometricStore } from '../../core/platform/biometric-store';
import { ServerList, type ServerFields } from '../../core/servers/server-list';
import { MemoryStore, memoryStorage } from '../../testing/memory-store';
import { buildForm, type InputDescriptor } from '../../ui-kit/base/forms';
import { AccountForms } from './account-forms';
import type { WelcomePage } from './welcome-page';

const hub = (id: string): ServerFields => ({
  id,
  name: id,
  url: `http://${id}`,
  email: 'ann',
  key: 'k',
  active: true,
});
const USER = { email: 'ann@home', password: 'secret-123' };
const TOKENS = { token: 'access', refresh_token: 'refresh' };

async function create({ servers = [] as unknown[], secret = undefined as string | undefined } = {}) {
  const store = new MemoryStore({ servers: { items: [hub('saved')] } });
  const storage = await memoryStorage(store);
  const post = vi.fn(async (_url: string, _body: object, _options: { signal: AbortSignal }) => ({
    servers,
    user: TOKENS,
  }));
  const page = {
    mode: 'login',
    // As after a sign-out: nothing of what is stored has been read.
    ui: {
      lcl: LOCALIZATION_EN,
      servers: new ServerList(),
      errors: {},
      checkErrors: vi.fn(),
      error: { log: vi.fn() },
      enterAccount: vi.fn(async (_tokens: object, _email: string) => undefined),
    },
    backend: { request: { post } },
    storage,
    createForm: (inputs: InputDescriptor[]) => buildForm(inputs, 'defined'),
    load: vi.fn(async () => undefined),
  };
  const biometrics = {
    available: async () => secret !== undefined,
    save: vi.fn(async (text: string) => void (secret = text)),
    load: async () => secret!,
  };
  const forms = new AccountForms(page as unknown as WelcomePage, biometrics as unknown as BiometricStore);
  await forms.build();
  const stored = () => (store.values.get('servers') as ServerList).items.map(({ id }) => id);
  return { forms, page, post, biometrics, storage, stored };
}

describe('a sign-in', () => {
  const servers = [
    { id: 1, serverData: hub('saved') },
    { id: 2, serverData: hub('new') },
    { id: 3, serverData: 'vesk-crypt-v2\n0a1b' },
  ];

  it('adds the hubs that only the account knows to those of this device, and changes none', async () => {
    const { forms, page, stored } = await create({ servers });
    forms.loginForm!.form.patchValue(USER);
    await forms.login();
    expect(stored()).toEqual(['new', 'saved']);
    expect(page.ui.servers.defaultId).toBe('saved');
    expect(page.ui.enterAccount).toHaveBeenCalledWith(TOKENS, USER.email);
    expect(page.load).toHaveBeenCalledOnce();
  });

  it.each([2, null])('adds no hub that has another address here, linked with %s', async (serverId) => {
    const { forms, storage, stored } = await create({ servers });
    const moved = { ...hub('new'), url: 'http://10.0.0.2', serverId };
    await storage.setObject('servers', { items: [hub('saved'), moved] });
    forms.loginForm!.form.patchValue(USER);
    await forms.login();
    expect(stored()).toEqual(['new', 'saved']);
  });

  it('stores no hubs when those of this device cannot be read', async () => {
    const { forms, page, storage, stored } = await create({ servers });
    vi.spyOn(storage, 'updateAll').mockRejectedValue(new Error('The database is busy'));
    forms.loginForm!.form.patchValue(USER);
    await forms.login();
    expect(stored()).toEqual(['saved']);
    expect(page.load).toHaveBeenCalledOnce();
  });

  it('ends when its form is left: nobody is signed in later', async () => {
    const { forms, page, post } = await create();
    let answer!: () => void;
    post.mockImplementation(
      (_url, _body, { signal }: { signal: AbortSignal }) =>
        new Promise((resolve, reject) => {
          answer = () => (signal.aborted ? reject(new Error('Called off')) : resolve({} as never));
        }),
    );
    forms.loginForm!.form.patchValue(USER);
    const signedIn = forms.login();
    forms.leave();
    answer();
    await signedIn;
    expect([page.ui.enterAccount.mock.calls, page.ui.errors, forms.busy]).toEqual([[], {}, false]);
  });

  it('goes by finger or face once the owner has agreed', async () => {
    const { forms, post, biometrics, page } = await create({ secret: '' });
    await forms.startBiometricLogin();
    expect(post).not.toHaveBeenCalled();

    forms.loginForm!.form.setValue({ ...USER, use_biometrics: true });
    biometrics.save.mockRejectedValueOnce(new Error('Refused'));
    await forms.login();
    expect(page.load).not.toHaveBeenCalled();
    await forms.login();
    expect(page.load).toHaveBeenCalledOnce();

    forms.loginForm!.form.reset();
    await forms.startBiometricLogin();
    expect(post).toHaveBeenLastCalledWith(
      expect.stringContaining('/site/v2/user/login'),
      { user: { ...USER, use_biometrics: true } },
      expect.anything(),
    );
    expect(biometrics.save).toHaveBeenCalledTimes(2);
  });
});

it('forgets the copies in the cloud with the password, also those of a device that is signed out', async () => {
  const { forms, storage } = await create();
  await storage.setObject('servers', { items: [{ ...hub('saved'), serverId: 7 }] });
  forms.forgotForm.form.setValue({ email: 'ann@home' });
  await forms.forgot();
  expect(await storage.getObject('servers')).toMatchObject({ items: [{ id: 'saved', serverId: null }] });
});

it('registers nobody with two different passwords', async () => {
  const { forms, page, post } = await create();
  forms.regForm.form.setValue({ ...USER, password_confirmation: 'secret-124' });
  await forms.register();
  expect(post).not.toHaveBeenCalled();
  expect(page.ui.errors).toEqual({ password_confirmation: true, message: LOCALIZATION_EN.errors.pattern });
});

it.each(['register', 'forgot'] as const)(
  'says why it failed, also when nobody has answered: %s',
  async (action) => {
    const { forms, page, post } = await create();
    forms.regForm.form.setValue({ ...USER, password_confirmation: USER.password });
    forms.forgotForm.form.setValue({ email: USER.email });
    post.mockRejectedValueOnce({ errors: { message: 'Server unavailable' } });
    await forms[action]();
    expect(page.ui.errors).toEqual({ message: 'Server unavailable' });
  },
);

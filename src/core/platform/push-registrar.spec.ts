import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { MemoryStore } from '../../testing/memory-store';
import { HTTP_PROVIDERS } from '../cloud/interceptors';
import { ENVIRONMENT } from '../environment';
import { ServerList } from '../servers/server-list';
import { OPEN_STORE } from '../store/key-value-store';
import { UiService } from '../ui/ui.service';

afterEach(() => vi.restoreAllMocks());

it('takes the notices of the hubs that are saved here, and none while nobody is signed in', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  const hub = (id: string, email: string) => ({ id, email, name: id, url: `http://${id}`, key: 'k' });
  const items = [hub('home', 'ann'), hub('home', 'guest'), hub('flat', 'ann')];
  const store = new MemoryStore({ device_id: 'phone', token: 'access', servers: { items } });
  const openStore = { provide: OPEN_STORE, useValue: async () => store };
  TestBed.configureTestingModule({ providers: [HTTP_PROVIDERS, provideHttpClientTesting(), openStore] });
  const ui = TestBed.inject(UiService);
  const http = TestBed.inject(HttpTestingController);
  ui.servers = new ServerList({ items });
  await vi.waitFor(() => expect(ui.backend.token).toBe('access'));

  let isSilent = false;
  const expectSent = (...wanted: [string, string, boolean][]) =>
    vi.waitFor(() => {
      const sent = http.match(`${ENVIRONMENT.main_url}/site/v1/user/save_notification`);
      const told = sent.map(({ request }) => {
        const { gateway_identifier, email, notification } = request.body as Record<string, unknown>;
        return [gateway_identifier, email, notification];
      });
      for (const request of sent)
        if (isSilent) request.error(new ProgressEvent('error'));
        else request.flush({});
      expect(told).toEqual(wanted);
    });
  const find = (email: string, id: string) =>
    ui.servers.items.find((one) => one.id === id && one.email === email)!;

  await ui.removeHub(find('guest', 'home'));
  await expectSent(['home', 'ann', true]);
  isSilent = true;
  await ui.removeHub(find('ann', 'flat'));
  await expectSent(['flat', 'ann', false]);
  isSilent = false;
  // The cloud is told once the line is back.
  window.dispatchEvent(new Event('online'));
  await expectSent(['flat', 'ann', false]);
  await vi.waitFor(() => expect(store.values.get('push-due')).toEqual({}));

  const left = ui.exitProfile();
  expect(ui.backend.token).toBe('access');
  await expectSent(['home', 'ann', false]);
  await left;
  expect(ui.backend.token).toBe('');
  ui.backend.token = 'another';
  await expectSent(['home', 'ann', true]);
});

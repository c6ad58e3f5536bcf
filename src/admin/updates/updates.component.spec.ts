import { TestBed } from '@angular/core/testing';
import { UiService } from '../../core/ui/ui.service';
import { UpdatesComponent } from './updates.component';

it('shows how a run has ended to whoever has left and come back, and begins no second one before', async () => {
  const ui = TestBed.inject(UiService);
  const pool = { id: 'pool', name: 'Pool', version: '1.0', installed: null as string | null };
  const catalog = () => Promise.resolve({ environment: 'production', plugins: [{ ...pool }] });
  const plans: unknown[] = [];
  let finish = () => {};
  Object.assign(ui.socket, {
    getVersion: () => Promise.resolve({ version: '1.1.264' }),
    getSettings: () => Promise.resolve({ CLOUD_CONNECTED: true }),
    getPlugins: catalog,
    savePlugins: ({ plugins }: { plugins: unknown }) => {
      plans.push(plugins);
      return new Promise<void>((resolve) => (finish = resolve)).then(catalog);
    },
  });
  const open = async () => {
    const fixture = TestBed.createComponent(UpdatesComponent);
    fixture.detectChanges();
    await vi.waitFor(() => expect(fixture.componentInstance['done']).toBe(true));
    return fixture;
  };
  const choosePool = ({ componentInstance: page }: Awaited<ReturnType<typeof open>>) => {
    page['formPlugins'].controls['pool'].setValue(true);
    void page.save();
  };

  const first = await open();
  choosePool(first);
  await vi.waitFor(() => expect(plans).toHaveLength(1));
  first.destroy();
  const [looking, impatient] = [await open(), await open()];
  choosePool(impatient);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(plans).toEqual([{ pool: { action: 1 } }]);

  pool.installed = '1.0';
  finish();
  await vi.waitFor(() => expect(looking.componentInstance['plugins'][0].installed).toBe('1.0'));
  await vi.waitFor(() => expect(plans[1]).toEqual({ pool: { action: 4 } }));

  // Whoever has gone to another hub by then installs nothing there.
  choosePool(looking);
  ui.storage.server_id = 'lake-house';
  finish();
  await vi.waitFor(() => expect(looking.componentInstance['saving']).toBe(false));
  expect(plans).toHaveLength(2);
});

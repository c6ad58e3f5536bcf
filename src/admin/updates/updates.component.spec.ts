import { TestBed } from '@angular/core/testing';
import { UiService } from '../../core/ui/ui.service';
import type { PluginInstallItem } from './plugin-plan';
import { UpdatesComponent } from './updates.component';

it('shows a run, and how it has ended, to whoever has left and come back, and begins no second one before', async () => {
  const ui = TestBed.inject(UiService);
  ui.setLocalization('en');
  const pool = { id: 'pool', name: 'Pool', version: '1.0', installed: null as string | null };
  const catalog = () => ({ environment: 'production', plugins: [{ ...pool }] });
  const plans: unknown[] = [];
  let finish = (_: PluginInstallItem[]) => {};
  Object.assign(ui.socket, {
    getVersion: async () => ({ version: '1.1.264' }),
    getSettings: async () => ({ CLOUD_CONNECTED: true }),
    getPlugins: async () => catalog(),
    savePlugins: (plan: unknown, tell: (items: PluginInstallItem[]) => void) => {
      plans.push(plan);
      tell([{ id: 'pool', status: 'installing' }]);
      return new Promise((resolve) => (finish = (installation) => resolve({ ...catalog(), installation })));
    },
  });
  const open = async () => {
    const fixture = TestBed.createComponent(UpdatesComponent);
    fixture.detectChanges();
    await vi.waitFor(() => expect(fixture.componentInstance['done']).toBe(true));
    const says = () => {
      fixture.changeDetectorRef.markForCheck();
      fixture.detectChanges();
      return fixture.nativeElement.querySelector('.progress')?.textContent.replace(/\s+/g, ' ');
    };
    return { fixture, page: fixture.componentInstance, says };
  };

  const first = await open();
  first.page['formPlugins'].controls['pool'].setValue(true);
  void first.page.save();
  first.fixture.destroy();

  const second = await open();
  expect(second.says()).toContain('Installing Pool');
  await second.page.save();
  expect(plans).toHaveLength(1);
  second.fixture.destroy();
  finish([{ id: 'pool', status: 'failed', error: 'No room' }]);

  const third = await open();
  expect(third.says()).toContain('Pool · No room');
  expect(third.page['form'].enabled).toBe(true);
  third.fixture.destroy();
  expect((await open()).says()).toBeUndefined();
});

import { TestBed } from '@angular/core/testing';
import { UiService } from '../../core/ui/ui.service';
import { ZonesComponent } from './zones.component';
import { ZonesModel } from './zones-model';

afterEach(() => vi.useRealTimers());

it.each(['save', 'delete'])(
  'leaves alone who has gone on to another floor before the answer: %s',
  async (work) => {
    vi.useFakeTimers();
    vi.spyOn(console, 'log').mockReturnValue(undefined);
    const ui = TestBed.inject(UiService);
    ui.setLocalization('en');
    let answer = () => {};
    const slowly = () => new Promise((resolve) => (answer = () => resolve([])));
    Object.assign(ui.socket, { saveZone: slowly, deleteZone: slowly });
    const back = vi.fn();
    ui.backSub().subscribe(back);
    ui.frames.setCurrent('settings', 'zones');
    const fixture = TestBed.createComponent(ZonesComponent);
    const page = fixture.componentInstance;
    page.zones = new ZonesModel();
    page.zones.update([1, 2].map((id) => ({ id, is_parent: true, name: `Floor ${id}` })));
    fixture.detectChanges();
    const [first, second] = page.zones.items;
    const settle = () => vi.advanceTimersByTimeAsync(2000);

    page.edit(first);
    await settle();
    if (work === 'save') page.onSave();
    else void page.delete(first);
    page.goBack();
    await settle();
    if (work === 'save') page.edit(second);
    answer();
    await settle();
    expect(ui.frames.subFrameCurrent).toBe(work === 'save' ? 'zoneEdit' : 'zones');
    expect(back).not.toHaveBeenCalled();
  },
);

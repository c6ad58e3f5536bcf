import { memoryStorage } from '../testing/memory-store';
import { CustomOfflineService } from './custom-offline.service';
import { OfflineWork, type OfflineHub, type OfflinePage } from './offline-work';
import { itemsOf, type CustomPageData } from './records';
import { ShownData } from './shown-data';

it('a list that was asked for before a change does not take that change off the screen', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  const shown = new ShownData();
  const setting = { id: 1, ident: 'shopping', name: 'Shopping', work_offline: true };
  shown.applyData({ categories: [{ name: 'Market', items: [{ id: 1, name: 'Milk' }] }] });
  const page: OfflinePage = {
    settings: setting,
    editEpoch: 0,
    get data() {
      return shown.data;
    },
    getCurrentQuery: () => ({ filter: '', page: 1 }),
    isCustomEditVisible: () => false,
    shouldDeferDataApply: () => false,
    applyData: (data) => void shown.applyData(data),
    applyLocalUpsert: (id, values) => shown.applyLocalUpsert(id, values),
    applyLocalDelete: (id) => shown.applyLocalDelete(id),
    goBack: () => true,
    log: () => {},
  };
  const answers: ((list: CustomPageData) => void)[] = [];
  const hub = {
    connected: true,
    serverId: 'hub',
    userKey: 'anna',
    list: () => new Promise((resolve) => answers.push(resolve)),
    // The home does not answer any more.
    save: () => new Promise(() => {}),
    startLoading: () => {},
    stopLoading: () => {},
  } as unknown as OfflineHub;
  const work = new OfflineWork(page, hub, new CustomOfflineService(await memoryStorage()));
  const names = () => itemsOf(shown.data).map(({ name }) => name);

  const loading = work.update();
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  await work.save({}, { name: 'Bread' });
  answers[0]({ categories: [{ name: 'Market', items: [{ id: 1, name: 'Milk' }] }] });
  await loading;
  expect(names()).toEqual(['Bread', 'Milk']);
});

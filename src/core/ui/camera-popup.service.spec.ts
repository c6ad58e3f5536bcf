/*
 * Checks which of several attached pop-ups gets a request, and how a request made before there is
 * one waits or is dropped.
 */
import { CameraPopupService, type CameraPopupHost } from './camera-popup.service';

/** A pop-up that notes what it is told. */
function popup(): CameraPopupHost & { told: unknown[] } {
  const told: unknown[] = [];
  return {
    told,
    active: true,
    open: async (target) => void told.push(target.ident),
    // `push` returns the new length, at least 1, so this pop-up always reports that it closed.
    close: (owner) => told.push(owner ?? 'close') > 0,
  };
}

it('shows cameras in the pop-up that came last, and waits for the first one', async () => {
  const service = new CameraPopupService();
  const owner = {};
  const [first, second] = [popup(), popup()];
  const open = () => service.open({ ident: 'gate' }, { owner });
  const dropped = open();
  // Evaluated in order: a foreign owner cannot drop the waiting request, its own can, and then
  // nothing is left to close.
  expect([service.active, service.close({}), service.close(owner), service.close()]).toEqual([
    false,
    false,
    true,
    false,
  ]);
  await expect(dropped).rejects.toThrow('Просмотр камеры ещё не готов');

  const early = open();
  service.attach(first);
  await early;
  // Attached twice, yet one `detach` is enough to remove it.
  service.attach(first);
  service.attach(second);
  service.detach(first);
  await open();
  expect([service.active, service.close(owner)]).toEqual([true, true]);
  service.detach(second);
  expect([first.told, second.told, service.active]).toEqual([
    ['gate', 'close'],
    ['gate', owner, 'close'],
    false,
  ]);
});

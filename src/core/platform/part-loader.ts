import { loadFile } from '../../assets/load-file';
import { reloadProgram } from './program-server';

/** Such parts come a little after the home, or as soon as somebody wants them. */
const AFTER_HOME = 2000;

/**
 * Says whether the file of a deferred part has come, and asks for it until it has. The part itself asks only once: what
 * nobody sees, like the door's call, would be missing until the page is loaded anew. Firefox asks for no module again
 * that has failed, nor for those that it imports: there the program starts anew as soon as the files are back.
 */
export function partLoader(load: () => Promise<unknown>): (isWanted?: boolean) => boolean {
  let loading: Promise<void> | undefined;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  let hasCome = false;
  const start = () =>
    (loading ??= loadFile(load)
      .then(load)
      .then(() => void (hasCome = true), reloadProgram));
  return (isWanted = false) => {
    if (isWanted) void start();
    else waiting ??= setTimeout(start, AFTER_HOME);
    return hasCome;
  };
}

/*
 * Checks that the assistant's answer waits for the intercom's, and that a rejected intercom
 * question reports nothing. The test settles the intercom promise by hand to show the state in
 * between.
 */
import type { SocketService } from '../../core/link/socket.service';
import { AssistantCheck } from './assistant-check';

it('assistant and intercom come together, and a line that breaks takes no intercom away', async () => {
  // Keeps the resolvers of open intercom questions, so the test decides when the answer comes.
  const answers: ((settings: object | null) => void)[] = [];
  let intercom = () => new Promise((resolve) => answers.push(resolve));
  const socket = {
    connected: true,
    getAssistantEx: async () => ({ proxy_socket_path: '/assistant' }),
    getIntercom: () => intercom(),
  };
  const told: boolean[] = [];
  const check = new AssistantCheck(
    socket as unknown as SocketService,
    (_, work) => (work(), () => undefined),
    (enabled) => told.push(enabled),
  );
  const settle = () => new Promise((resolve) => setTimeout(resolve));
  check.start();
  await settle();
  expect([check.available, told]).toEqual([false, []]);
  answers[0]({ intercom_call: { ident: 'door', capability: 'call' } });
  await settle();
  expect([check.available, told]).toEqual([true, [true]]);

  intercom = () => Promise.reject(new Error('the line is gone'));
  check.start();
  await settle();
  // A rejection adds no false here; the earlier true stands.
  expect(told).toEqual([true]);
});

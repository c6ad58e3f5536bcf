/* The line to the client around this page. */
const vesk = (() => {
  const envelope = { channel: 'vesk-plugin-ui', apiVersion: 1 };
  const waiting = new Map();
  const handlers = {};
  let session;
  let count = 0;

  const send = (message) => parent.postMessage({ ...envelope, session, ...message }, '*');

  addEventListener('message', ({ source, data }) => {
    if (source !== parent || data?.channel !== envelope.channel) return;
    session = data.session;
    if (data.type !== 'reply') {
      handlers[data.type]?.(data);
      return;
    }
    const { resolve, reject } = waiting.get(data.requestId) ?? {};
    waiting.delete(data.requestId);
    if (data.error) reject?.(new Error(data.error));
    else resolve?.(data);
  });

  return {
    on: (type, handler) => (handlers[type] = handler),
    ask(type, fields = {}) {
      const requestId = String(++count);
      send({ type, requestId, ...fields });
      return new Promise((resolve, reject) => waiting.set(requestId, { resolve, reject }));
    },
    /** What the plugin's mapping offers under a name. */
    feature: (feature, operation = 'snapshot', args = {}) =>
      vesk.ask('pluginRequest', { feature, operation, args }),
    /** The page has its handlers: the client answers with "init". */
    ready: () => send({ type: 'ready' }),
    /** Wears the client's colours. */
    wear({ theme, language }) {
      for (const [name, value] of Object.entries(theme))
        document.documentElement.style.setProperty(name, value);
      document.documentElement.lang = language;
    },
  };
})();

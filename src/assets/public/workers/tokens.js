// Renews the cloud's tokens beside the page. The cloud takes each refresh token once: a page that is reloaded or closed
// while it waits would take the new tokens with it, and the user would be signed out.

/** By the request's authorization: the next page asks with the same token, and gets the same answer. */
const answers = new Map();

addEventListener('message', (event) => {
  event.waitUntil(answer(event.data).then((reply) => event.ports[0].postMessage(reply)));
});

function answer({ address, headers, again }) {
  const { authorization } = headers;
  if (again || !answers.has(authorization)) {
    const asked = ask(address, headers);
    answers.set(authorization, asked);
    // What went wrong may be tried again: a cloud in trouble also says "all is well", and gives nothing.
    void asked.then(({ body }) => body?.user?.token || answers.delete(authorization));
  }
  return answers.get(authorization);
}

async function ask(address, headers) {
  try {
    // With its cache, Chromium would hold back the second request for as long as the first one is open.
    const response = await fetch(address, {
      headers,
      cache: 'no-store',
      signal: AbortSignal.timeout(30_000),
    });
    const body = read(await response.text());
    if (response.ok && body?.user?.token) await keep(headers.authorization.replace('Bearer ', ''), body.user);
    return { status: response.status, statusText: response.statusText, body };
  } catch {
    return { status: 0, statusText: '', body: null };
  }
}

/** Who has failed may have sent a page for people. */
function read(text) {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/** In the client's store, for a page that opens much later; unless somebody has signed out or in anew meanwhile. */
function keep(used, { token, refresh_token }) {
  return new Promise((done) => {
    const opening = indexedDB.open('vesk');
    // A client without a database must not get an empty one.
    opening.onupgradeneeded = () => opening.transaction.abort();
    opening.onerror = done;
    opening.onsuccess = () => {
      const database = opening.result;
      const work = database.transaction('values', 'readwrite');
      const values = work.objectStore('values');
      values.get('refresh_token').onsuccess = ({ target }) => {
        if (target.result !== used) return;
        if (refresh_token) values.put(refresh_token, 'refresh_token');
        values.put(token, 'token');
      };
      work.oncomplete = work.onabort = () => {
        database.close();
        done();
      };
    };
  });
}

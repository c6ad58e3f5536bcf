/*
 * Acts as a SIP exchange over a secure WebSocket. A client proves its password with a digest and
 * its contact is kept under its socket; ringing then sends an INVITE, with the offer of a new
 * `DoorPhone`, to each contact. Incoming text is either a request, which `serve` replies to, or an
 * answer to a call, which `hear` acknowledges and uses to connect or end it. Calls leave the
 * shared set through `end`, whichever side stops them. `start` must have finished before
 * `settings` is read, or the port is still 0.
 */
import { createHash, randomBytes } from 'node:crypto';
import { createServer, type Server } from 'node:https';
import { createSelfSignedCertificate } from 'werift';
import { WebSocketServer, type WebSocket } from 'ws';
import { close, listen } from '../http';
import type { Logbook } from '../record';
import { DoorPhone } from './door-phone';
import { parse, valuesOf, write, type SipMessage } from './message';

const LOGIN = 'client';
/**
 * Also the realm of the digest, so it enters the hash that clients compute.
 */
const DOMAIN = 'door.home';
/**
 * In seconds. Clients are expected to ask for exactly this, or for 0 to unregister.
 */
const EXPIRES = 3600;

const secret = (): string => randomBytes(8).toString('hex');
const md5 = (...parts: string[]): string => createHash('md5').update(parts.join(':')).digest('hex');

interface Call {
  client: WebSocket;
  id: string;
  phone: DoorPhone;
  /**
   * The headers that all requests of this call share, and under `Request` the address they are
   * sent to.
   */
  fields: Record<string, string>;
  state: 'ringing' | 'answered';
}

/**
 * The telephone exchange of the door: clients register over a WebSocket, and are called when somebody rings. It takes a
 * call to pieces and complains about what an exchange would refuse.
 */
export class SipServer {
  port = 0;
  private readonly password = secret();
  /**
   * One nonce serves all clients for as long as this object lives, also after a restart.
   */
  private readonly nonce = secret();
  /**
   * Keyed by socket, so registering again on the same line replaces the contact, and a closed line
   * takes its contact along.
   */
  private readonly contacts = new Map<WebSocket, string>();
  private readonly calls = new Set<Call>();
  private server?: Server;

  /** @param onKey a key was pressed during a call */
  constructor(
    private readonly logbook: Logbook,
    private readonly onKey: (key: string) => void,
  ) {}

  async start(): Promise<void> {
    if (this.server) return;
    // Clients call nobody without a certificate; this one is known to none, so browsers have to be told.
    const { certPem, keyPem } = await createSelfSignedCertificate({ signature: 3, hash: 4 });
    this.server = createServer({ cert: certPem, key: keyPem }, (_, response) => {
      response.end('The browser trusts the telephone of the demo home now.');
    });
    const sockets = new WebSocketServer({ server: this.server, handleProtocols: () => 'sip' });
    sockets.on('connection', (client, { headers }) => {
      // The client is complained about but stays connected. The header has to be exactly "sip"; a
      // list that contains it is not enough.
      if (headers['sec-websocket-protocol'] !== 'sip') this.complain('the WebSocket must speak "sip"');
      client.on('message', (data) => this.receive(client, String(data as Buffer)));
      client.on('close', () => this.forget(client));
    });
    this.port = await listen(this.server, 0);
  }

  async stop(): Promise<void> {
    // Comes first, while the sockets are still there to carry the BYE or CANCEL.
    this.hangUp();
    if (this.server) await close(this.server);
    this.server = undefined;
  }

  /** All lines are cut; clients may dial again at once. */
  drop(): void {
    // Cuts the registered clients without a closing handshake. Their entries and calls are cleared
    // by the "close" event, through `forget`.
    for (const client of this.contacts.keys()) client.terminate();
  }

  /** What clients have to know, as the hub tells them. */
  get settings(): Record<string, unknown> {
    return {
      sip_host: DOMAIN,
      sip_port: 5060,
      sip_login: 'door',
      sip_password: 'not for clients',
      sip_client_login: LOGIN,
      sip_client_password: this.password,
      wss_host: '127.0.0.1',
      wss_port: this.port,
      wss_path: '',
    };
  }

  /** Calls everybody who is registered. */
  async ring(): Promise<void> {
    // Done when the invitations are sent, not when somebody answers.
    await Promise.all([...this.contacts].map(([client, contact]) => this.invite(client, contact)));
  }

  /** The visitor has gone. */
  hangUp(): void {
    for (const call of this.calls) {
      // A call that was never answered can only be cancelled. CANCEL repeats the INVITE's number
      // 1, since it refers to that request; BYE is a new request and takes 2.
      const method = call.state === 'answered' ? 'BYE' : 'CANCEL';
      this.request(call, method, method === 'BYE' ? 2 : 1);
      this.end(call, 'visitor');
    }
  }

  private async invite(client: WebSocket, contact: string): Promise<void> {
    const phone = new DoorPhone(this.onKey, () => this.note('voice'));
    const id = secret();
    const call: Call = { client, id, phone, state: 'ringing', fields: {} };
    call.fields = {
      Via: `SIP/2.0/WSS ${DOMAIN};branch=z9hG4bK${secret()}`,
      'Max-Forwards': '70',
      From: `"Door" <sip:door@${DOMAIN}>;tag=${secret()}`,
      To: `<sip:${LOGIN}@${DOMAIN}>`,
      'Call-ID': id,
      Contact: `<sip:door@${DOMAIN};transport=ws>`,
    };
    this.calls.add(call);
    const sdp = await phone.offer();
    call.fields['Request'] = contact;
    this.request(call, 'INVITE', 1, sdp);
  }

  private request(call: Call, method: string, number: number, body = ''): void {
    // `Request` is taken out so that it lands in the first line and not among the headers. `write`
    // leaves out a `Content-Type` that is undefined and adds the length.
    const { Request: target, ...fields } = call.fields;
    call.client.send(
      write(
        `${method} ${target} SIP/2.0`,
        { ...fields, CSeq: `${number} ${method}`, 'Content-Type': body ? 'application/sdp' : undefined },
        body,
      ),
    );
  }

  private receive(client: WebSocket, text: string): void {
    // Both sides keep the line open with empty ones.
    if (!text.trim()) return;
    const message = parse(text);
    const missing = ['via', 'from', 'to', 'call-id', 'cseq'].filter((name) => !message.fields[name]);
    if (missing.length) this.complain(`${message.start} without ${missing.join(', ')}`);
    // An answer begins with the protocol, "SIP/2.0 200 OK"; a request begins with its method and
    // has the protocol last.
    if (message.start.startsWith('SIP/2.0 ')) void this.hear(message);
    else this.serve(client, message);
  }

  /** What a client asks for. */
  private serve(client: WebSocket, message: SipMessage): void {
    const [method] = message.start.split(' ');
    this.note(method);
    const { via, from, to, cseq } = message.fields;
    const reply = (status: string, more: Record<string, string> = {}) =>
      client.send(
        write(`SIP/2.0 ${status}`, {
          Via: via,
          From: from,
          To: to.includes(';tag=') ? to : `${to};tag=${secret()}`,
          'Call-ID': message.fields['call-id'],
          CSeq: cseq,
          ...more,
        }),
      );
    if (method === 'REGISTER') {
      // A first REGISTER usually has no digest. It gets the nonce with the 401 and is expected to
      // come again with a response made from it.
      if (!this.isKnown(message)) {
        reply('401 Unauthorized', {
          'WWW-Authenticate': `Digest realm="${DOMAIN}", nonce="${this.nonce}", algorithm=MD5`,
        });
        return;
      }
      // Takes the address out of its angle brackets: `<sip:a@b;transport=ws>;expires=60` gives
      // `sip:a@b;transport=ws`.
      const contact = /<([^>]+)>/.exec(message.fields['contact'] ?? '')?.[1] ?? '';
      // Only the Expires header counts, and without one the full 3600 seconds are assumed.
      const expires = Number(message.fields['expires'] ?? EXPIRES);
      if (expires !== EXPIRES && expires !== 0) this.complain(`registered for ${expires} seconds`);
      if (expires) this.contacts.set(client, contact);
      else this.contacts.delete(client);
      this.note(expires ? 'registered' : 'unregistered');
      reply('200 OK', { Contact: `<${contact}>;expires=${expires}` });
      return;
    }
    // SIP gives no answer to an ACK.
    if (method === 'ACK') return;
    reply('200 OK');
    const call = this.find(message);
    if (method === 'BYE' && call) this.end(call, 'client');
  }

  /** What a client says to a call. */
  private async hear(message: SipMessage): Promise<void> {
    const status = Number(message.start.split(' ')[1]);
    const call = this.find(message);
    // Passes over provisional answers such as 180, and the answers to BYE and CANCEL, which have
    // their own method in `CSeq`.
    if (!call || status < 200 || !message.fields['cseq'].endsWith('INVITE')) return;
    // The client's answer has added its tag to this field. ACK and a later BYE must carry it to
    // belong to the same dialogue.
    call.fields['To'] = message.fields['to'];
    this.request(call, 'ACK', 1);
    if (status !== 200) {
      this.end(call, `client ${status}`);
      return;
    }
    if (/^m=video/m.test(message.body)) this.complain('a door is answered with the voice alone');
    // Set before the connection is awaited, so a visitor who leaves meanwhile sends BYE and not
    // CANCEL.
    call.state = 'answered';
    this.note('answered');
    await call.phone.connect(message.body);
  }

  private isKnown({ start, fields }: SipMessage): boolean {
    const { username, uri, response, nonce } = valuesOf(fields['authorization']);
    if (!response) return false;
    const [method] = start.split(' ');
    // The digest without `qop`, as the challenge offers none: the hash of login, realm and
    // password, then the nonce, then the hash of method and address, joined by colons and hashed
    // again.
    const wanted = md5(md5(LOGIN, DOMAIN, this.password), this.nonce, md5(method, uri));
    const isRight = username === LOGIN && nonce === this.nonce && response === wanted;
    if (!isRight) this.complain(`${method} with a wrong login or password`);
    return isRight;
  }

  private find({ fields }: SipMessage): Call | undefined {
    return [...this.calls].find(({ id }) => id === fields['call-id']);
  }

  private end(call: Call, by: string): void {
    call.phone.hangUp();
    this.calls.delete(call);
    this.note('ended', by);
  }

  private forget(client: WebSocket): void {
    this.contacts.delete(client);
    // Removing a call from the set during the loop is allowed; the iteration goes on with the
    // rest.
    for (const call of this.calls) if (call.client === client) this.end(call, 'connection');
  }

  private note(event: string, payload?: unknown): void {
    this.logbook.note({ transport: 'sip', event: `sip ${event}`, payload });
  }

  private complain(fault: string): void {
    this.logbook.complain(`sip: ${fault}`);
  }
}

import { request } from 'node:https';
import { WebSocket } from 'ws';
import { SEED_PASSWORD } from './seeds';
import type { Standin } from './server';

type Reply = { status: number; body: never };
type Frame = { type: string } & Record<string, unknown>;

/** A phone without the app: speaks to the service over real connections and shows what came back. */
export class TestPhone {
  accessToken = '';
  refreshToken = '';
  readonly frames: Frame[] = [];
  private socket: WebSocket | null = null;
  private readonly standin: Standin;

  constructor(standin: Standin) {
    this.standin = standin;
  }

  /** A body that is a record goes as JSON, bytes go as they are. */
  send(method: string, path: string, body?: unknown, headers: Record<string, string> = {}): Promise<Reply> {
    const content = body === undefined || Buffer.isBuffer(body) ? body : Buffer.from(JSON.stringify(body));
    return new Promise((resolve, reject) => {
      const call = request(new URL(path, this.standin.origin), {
        method,
        // The certificate is made on this machine.
        rejectUnauthorized: false,
        headers: {
          'content-type': 'application/json',
          ...(this.accessToken && { authorization: `Bearer ${this.accessToken}` }),
          ...headers,
        },
      });
      call.on('error', reject);
      call.on('response', (response) => {
        const chunks: Buffer[] = [];
        response.on('data', (chunk: Buffer) => chunks.push(chunk));
        response.on('end', () => {
          const bytes = Buffer.concat(chunks);
          const isJson = response.headers['content-type']?.includes('json');
          resolve({ status: response.statusCode ?? 0, body: (isJson ? JSON.parse(bytes.toString()) : bytes) as never });
        });
      });
      call.end(content);
    });
  }

  /** The body of an answer that must be a good one. */
  async ask<Body = Record<string, never>>(method: string, path: string, body?: unknown): Promise<Body> {
    const reply = await this.send(method, path, body);
    if (reply.status >= 300) throw new Error(`${method} ${path}: ${reply.status} ${JSON.stringify(reply.body)}`);
    return reply.body;
  }

  /** The words of a refusal, with its status. */
  async refusal(method: string, path: string, body?: unknown): Promise<string> {
    const reply = await this.send(method, path, body);
    return `${reply.status} ${(reply.body as { detail?: string }).detail}`;
  }

  async signIn(name: string): Promise<this> {
    const isEmail = name.includes('@');
    const credentials = { [isEmail ? 'email' : 'username']: name, password: SEED_PASSWORD };
    return this.keep(await this.ask('POST', isEmail ? '/auth/login' : '/auth/login/username', credentials));
  }

  keep(session: { access_token: string; refresh_token: string }): this {
    this.accessToken = session.access_token;
    this.refreshToken = session.refresh_token;
    return this;
  }

  /** Sends a picture as the app's forms do. */
  sendPicture(path: string, texts: Record<string, string> = {}, headers: Record<string, string> = {}): Promise<Reply> {
    const boundary = 'a-picture';
    const part = (head: string, content: Buffer | string) =>
      Buffer.concat([Buffer.from(`--${boundary}\r\n${head}\r\n\r\n`), Buffer.from(content), Buffer.from('\r\n')]);
    const name = path.includes('recovery') ? 'selfie' : 'file';
    const form = Buffer.concat([
      ...Object.entries(texts).map(([text, value]) => part(`Content-Disposition: form-data; name="${text}"`, value)),
      part(`Content-Disposition: form-data; name="${name}"; filename="a.jpg"\r\nContent-Type: image/jpeg`, PICTURE),
      Buffer.from(`--${boundary}--\r\n`),
    ]);
    return this.send('POST', path, form, { 'content-type': `multipart/form-data; boundary=${boundary}`, ...headers });
  }

  async connect(): Promise<this> {
    const socket = new WebSocket(`${this.standin.origin.replace('https', 'wss')}/ws`, { rejectUnauthorized: false });
    this.socket = socket;
    socket.on('open', () => this.tell({ type: 'auth', token: this.accessToken }));
    socket.on('message', (data) => this.frames.push(JSON.parse(String(data))));
    socket.on('close', (code) => this.frames.push({ type: 'closed', code }));
    await this.hear('ws_ready');
    return this;
  }

  tell(frame: Frame): void {
    this.socket?.send(JSON.stringify(frame));
  }

  /** Waits for the next frame of a type and takes it. */
  async hear(type: string): Promise<Frame> {
    const deadline = Date.now() + 30_000;
    while (Date.now() < deadline) {
      const index = this.frames.findIndex((frame) => frame.type === type);
      if (index >= 0) return this.frames.splice(index, 1)[0] as Frame;
      await new Promise((resolve) => setTimeout(resolve, 5));
    }
    throw new Error(`No frame "${type}" came, only: ${this.frames.map((frame) => frame.type).join(', ')}`);
  }
}

/** The first bytes of a JPEG, line breaks included: a form must not cut it there. */
export const PICTURE = Buffer.from([0xff, 0xd8, 0xff, 0xe0, 0x0d, 0x0a, 0x2d, 0x2d, 0x00, 0x0d, 0x0a, 0xff, 0xd9]);

import { appendFile } from '../../device/formFile';
import { ApiError, type FailureText, toApiError } from './apiErrors';
import type { Reader } from './replyShapes';
import { type AuthFetchInit, authFetch } from './requestRoad';

export interface ServiceCall extends Pick<AuthFetchInit, 'headers' | 'timeoutMs' | 'accountScope'> {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';
  /** A form, or what becomes a JSON text: members without a value are not sent. */
  body?: object;
  /** One time-out for all attempts together, in place of one for each. */
  totalTimeoutMs?: number;
  failure: FailureText;
}

interface ServiceQuestion<Reply> extends ServiceCall {
  read: Reader<Reply>;
}

async function send(path: string, { failure, body, totalTimeoutMs, ...init }: ServiceCall): Promise<Response> {
  const request: AuthFetchInit = { ...init };
  if (body) request.body = body instanceof FormData ? body : JSON.stringify(body);
  let timer: ReturnType<typeof setTimeout> | undefined;
  if (totalTimeoutMs) {
    const abort = new AbortController();
    request.signal = abort.signal;
    timer = setTimeout(() => abort.abort(), totalTimeoutMs);
  }
  const response = await authFetch(path, request).finally(() => clearTimeout(timer));
  if (!response.ok) throw await toApiError(response, failure);
  return response;
}

/** Makes a call whose reply holds nothing of use. */
export async function tellService(path: string, call: ServiceCall): Promise<void> {
  await send(path, call);
}

export async function askService<Reply>(path: string, { read, ...call }: ServiceQuestion<Reply>): Promise<Reply> {
  const response = await send(path, call);
  return readReply(await response.json().catch(() => undefined), read, call.failure.fallback);
}

export function readReply<Reply>(body: unknown, read: Reader<Reply>, failureText: string): Reply {
  const reply = read(body);
  if (reply === undefined) throw new ApiError(failureText);
  return reply;
}

/** The question mark and the members that have a value; nothing without any. */
export function queryOf(members: Readonly<Record<string, string | number | null | undefined>>): string {
  const parts = Object.entries(members).flatMap(([name, value]) =>
    value === null || value === undefined ? [] : `${name}=${encodeURIComponent(value)}`,
  );
  return parts.length > 0 ? `?${parts.join('&')}` : '';
}

interface ImageFile {
  uri: string;
  mimeType: string;
  /** Begins the file's name. */
  prefix: string;
}

export async function imageForm({ uri, mimeType, prefix }: ImageFile): Promise<FormData> {
  const extension = { 'image/png': 'png', 'image/webp': 'webp' }[mimeType] ?? 'jpg';
  const form = new FormData();
  await appendFile(form, 'file', { uri, name: `${prefix}_${Date.now()}.${extension}`, type: mimeType });
  return form;
}

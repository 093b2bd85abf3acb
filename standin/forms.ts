import type { IncomingHttpHeaders } from 'node:http';
import { Refusal } from './http';

export interface FormFile {
  mimeType: string;
  bytes: Buffer;
}

/** Reads a multipart form: its texts, and its files by the name of their part. */
export function readForm(headers: IncomingHttpHeaders, raw: Buffer) {
  const texts: Record<string, string> = {};
  const files: Record<string, FormFile> = {};
  const boundary = /boundary="?([^";]+)"?/.exec(headers['content-type'] ?? '')?.[1];
  if (!boundary) throw new Refusal(422, [{ loc: ['body'], msg: 'A form was expected', type: 'missing' }]);
  const mark = Buffer.from(`--${boundary}`);
  let start = raw.indexOf(mark);
  while (start >= 0) {
    const end = raw.indexOf(mark, start + mark.length);
    if (end < 0) break;
    // Each part: a line break, header lines, an empty line, the content, a line break.
    const part = raw.subarray(start + mark.length + 2, end - 2);
    const headEnd = part.indexOf('\r\n\r\n');
    const head = part.subarray(0, headEnd).toString();
    const content = part.subarray(headEnd + 4);
    const name = /name="([^"]*)"/.exec(head)?.[1] ?? '';
    const mimeType = /content-type:\s*([^\r\n]+)/i.exec(head)?.[1];
    if (/filename=/.test(head)) files[name] = { mimeType: mimeType ?? 'application/octet-stream', bytes: content };
    else texts[name] = content.toString();
    start = end;
  }
  return { texts, files };
}

const MAX_BYTES = 12 * 1024 * 1024;

export function requirePictureType(mimeType: string): void {
  if (!/^image\/(jpeg|png|webp)$/.test(mimeType)) throw new Refusal(415, 'Unsupported file type');
}

/** The one picture of a form, refused in the service's words when it can't be used. */
export function formFile(headers: IncomingHttpHeaders, raw: Buffer, name = 'file'): FormFile {
  const file = readForm(headers, raw).files[name];
  if (!file || file.bytes.length === 0) throw new Refusal(400, 'Empty file');
  requirePictureType(file.mimeType);
  if (file.bytes.length > MAX_BYTES) throw new Refusal(413, 'File too large');
  return file;
}

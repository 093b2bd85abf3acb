/*
 * Turns a request path into a file on disk and streams that file back. pageFile gives null when no
 * regular file is found, a folder included, so the caller has to settle that case first. sendFile
 * takes the file as existing and writes a 200 before it opens it.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { extname, join, normalize } from 'node:path';
import { PAGE_FOLDER } from '../scripts/bundle';

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  '.css': 'text/css',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.png': 'image/png',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
};

/** The page at "/" holds a phone-sized frame with the app, which is at "/phone". */
export async function pageFile(path: string): Promise<string | null> {
  if (path === '/') return join(__dirname, 'frame.html');
  const file = join(PAGE_FOLDER, path === '/phone' ? 'index.html' : normalize(path));
  const found = await stat(file).catch(() => null);
  return found?.isFile() ? file : null;
}

export function sendFile(response: ServerResponse, path: string, file: string): void {
  // Judged by the request path, not by the file: whatever is under these two folders may be kept
  // for 31536000 seconds, a year, while "/phone" is checked again on each use.
  const immutable = path.startsWith('/_expo/') || path.startsWith('/assets/');
  response.writeHead(200, {
    'content-type': CONTENT_TYPES[extname(file)] ?? 'application/octet-stream',
    'cache-control': immutable ? 'public, max-age=31536000, immutable' : 'no-cache',
  });
  createReadStream(file).pipe(response);
}

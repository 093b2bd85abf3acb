import { copyFile, mkdir, stat } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize } from 'node:path';
import { sendFile } from '../standin/page';
import { bundlePage, ROOT } from './bundle';

export const GALLERY_FOLDER = join(ROOT, 'output', 'gallery');

const PAGE = join(GALLERY_FOLDER, 'page');

export interface GalleryPage {
  origin: string;
  close(): void;
}

/** Builds the gallery, whose entry is not the app's, and serves it to this machine. */
export async function openGallery(): Promise<GalleryPage> {
  await mkdir(PAGE, { recursive: true });
  const built = await bundlePage({ entry: 'gallery/entry.tsx', script: join(PAGE, 'gallery.js'), assets: PAGE });
  if (!built.ok) throw new Error(built.output);
  for (const name of ['index.html', 'page.html']) await copyFile(join(ROOT, 'gallery', name), join(PAGE, name));

  const server = createServer(async (request, response) => {
    const { pathname } = new URL(request.url ?? '/', 'http://localhost');
    const folder = pathname.startsWith('/photos/') ? join(ROOT, 'standin') : PAGE;
    const file = join(folder, pathname === '/' ? 'index.html' : normalize(pathname));
    const found = await stat(file).catch(() => null);
    // Some screens ask a service, and there is none.
    if (!found?.isFile()) return extname(pathname) ? response.writeHead(404).end() : response.end('{}');
    sendFile(response, pathname, file);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    origin: `http://localhost:${(server.address() as AddressInfo).port}`,
    close: () => {
      server.close();
      server.closeAllConnections();
    },
  };
}

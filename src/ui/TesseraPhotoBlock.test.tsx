import { act } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { loadBrowserFiles } from '../device/files';
import { loadBrowserDatabases } from '../device/sqlite';
import { markTerminalMissingImageUrl } from '../media/missingUrls';
import { TesseraPhotoBlock, type TesseraPhotoBlockProps } from './TesseraPhotoBlock';

// An icon font can't load here.
jest.mock('./Icon', () => ({ Icon: () => null }));
// Animations need a real screen.
jest.mock('./LoadingSpinner', () => ({ LoadingSpinner: () => null }));

const RUDO = 'https://media/rudo.jpg';

let root: Root;
let box: HTMLElement;
let told: string[];

const show = (props: TesseraPhotoBlockProps) =>
  act(async () =>
    root.render(
      <TesseraPhotoBlock
        onImageLoadEnd={() => told.push('end')}
        onImageError={(uri) => told.push(`error ${uri}`)}
        {...props}
      />,
    ),
  );
const fire = (name: 'load' | 'error') =>
  act(async () => {
    box.querySelector('img')?.dispatchEvent(new Event(name));
  });

beforeEach(async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  await Promise.all([loadBrowserDatabases(), loadBrowserFiles()]);
  told = [];
  box = document.createElement('div');
  root = createRoot(box);
});
afterEach(() => act(async () => root.unmount()));

test('a held-back photo loads nothing; then it ends once, and the next one is told anew', async () => {
  await show({ uri: RUDO, loadEnabled: false });
  expect(box.querySelector('img')).toBeNull();
  await show({ uri: RUDO });
  await fire('error');
  expect(told).toEqual(['end', `error ${RUDO}`]);
  expect(box.querySelector('img')).toBeNull();

  await show({ uri: 'https://media/farai.jpg' });
  await fire('load');
  expect(told).toEqual(['end', `error ${RUDO}`, 'end']);
});

test('a photo that is known to be missing fails at once, so that nothing waits for it', async () => {
  markTerminalMissingImageUrl(RUDO);
  await show({ uri: RUDO, suppressTerminalMissingUrl: true });
  expect(told).toEqual(['end', `error ${RUDO}`]);
});

test('a photo that failed without a network loads once there is one', async () => {
  const onLine = jest.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await show({ uri: RUDO });
  await fire('error');
  expect(box.querySelector('img')).toBeNull();
  onLine.mockRestore();
  await act(async () => {
    window.dispatchEvent(new Event('online'));
  });
  await fire('load');
  expect(told).toEqual(['end', `error ${RUDO}`, 'end']);
});

import { coverAlerts, dropWaitingAlerts, showAlert } from './alert';
import { steerPhone } from './steering';

const titles = () => [...document.querySelectorAll('dialog[open] h2')].map(({ textContent }) => textContent);

beforeAll(() => {
  Object.assign(HTMLDialogElement.prototype, {
    showModal(this: HTMLDialogElement) {
      this.open = true;
    },
    close(this: HTMLDialogElement) {
      this.open = false;
    },
  });
});

afterEach(() => {
  document.body.innerHTML = '';
});

test('an alert that is asked for while the member is away shows when they are back', async () => {
  steerPhone('appState', 'background');
  showAlert({ title: 'Not sent' });
  expect(titles()).toEqual([]);
  steerPhone('appState', 'active');
  await null;
  expect(titles()).toEqual(['Not sent']);
});

test('under the lock no alert can be seen, those that were open included; after it they come one by one', async () => {
  showAlert({ title: 'Open' });
  steerPhone('appState', 'background');
  showAlert({ title: 'Late' });
  steerPhone('appState', 'active');
  coverAlerts(true);
  showAlert({ title: 'Later' });
  await null;
  expect(titles()).toEqual([]);
  coverAlerts(false);
  for (const title of ['Open', 'Late', 'Later']) {
    expect(titles()).toEqual([title]);
    document.querySelector<HTMLElement>('dialog button')?.click();
  }
  expect(titles()).toEqual([]);
});

test('what waits for a member who left is never shown', () => {
  coverAlerts(true);
  showAlert({ title: 'Photo removed' });
  dropWaitingAlerts();
  coverAlerts(false);
  expect(titles()).toEqual([]);
});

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

test('under the lock no alert can be seen, those that were open included', async () => {
  showAlert({ title: 'Open' });
  steerPhone('appState', 'background');
  showAlert({ title: 'Late' });
  steerPhone('appState', 'active');
  coverAlerts(true);
  await null;
  expect(titles()).toEqual([]);
  coverAlerts(false);
  expect(titles()).toEqual(['Open', 'Late']);
});

test('a second alert waits until the first is read, and no longer than until the member has been away', async () => {
  showAlert({ title: 'Not sent' });
  showAlert({ title: 'Photo removed' });
  showAlert({ title: 'Not saved' });
  expect(titles()).toEqual(['Not sent']);
  document.querySelector<HTMLElement>('dialog button')?.click();
  expect(titles()).toEqual(['Photo removed']);
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await null;
  expect(titles()).toEqual(['Photo removed', 'Not saved']);
});

test('what waits for a member who left is never shown', () => {
  coverAlerts(true);
  showAlert({ title: 'Photo removed' });
  dropWaitingAlerts();
  coverAlerts(false);
  expect(titles()).toEqual([]);
});

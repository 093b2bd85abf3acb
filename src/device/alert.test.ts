import { coverAlerts, dropAlerts, showAlert } from './alert';
import { steerPhone } from './steering';

const titles = () => [...document.querySelectorAll('dialog[open] h2')].map(({ textContent }) => textContent);
const press = () => document.querySelector<HTMLElement>('dialog button')?.click();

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
  expect(titles()).toEqual(['Late']);
});

test('a second alert waits until the first is read, and no longer than until the member has been away', async () => {
  showAlert({ title: 'Not sent' });
  showAlert({ title: 'Photo removed' });
  showAlert({ title: 'Not saved' });
  expect(titles()).toEqual(['Not sent']);
  press();
  expect(titles()).toEqual(['Photo removed']);
  steerPhone('appState', 'background');
  steerPhone('appState', 'active');
  await null;
  expect(titles()).toEqual(['Not saved']);
});

test('the same message is read once, and everybody who waits for that hears of it', () => {
  const heard: string[] = [];
  const tell = (caller: string, title = 'Error') =>
    showAlert({ title, message: 'No network', buttons: [{ text: 'OK', onPress: () => heard.push(caller) }] });
  tell('first');
  tell('while it is open');
  tell('another', 'Not saved');
  tell('while another waits', 'Not saved');
  press();
  expect([titles(), heard]).toEqual([['Not saved'], ['first', 'while it is open']]);
  press();
  expect([titles(), heard.slice(2)]).toEqual([[], ['another', 'while another waits']]);
});

test('each question is asked, also one in the words of another', () => {
  const deleted: string[] = [];
  for (const message of ['first', 'second']) {
    showAlert({
      title: 'Delete?',
      buttons: [{ text: 'Delete', onPress: () => deleted.push(message) }, { text: 'No' }],
    });
  }
  press();
  expect([titles(), deleted]).toEqual([['Delete?'], ['first']]);
  press();
  expect([titles(), deleted]).toEqual([[], ['first', 'second']]);
});

test('a message is new to whoever has done something since they read it', () => {
  jest.useFakeTimers({ now: 1000 });
  const failed = { title: 'Error', message: 'No network' };
  showAlert({ ...failed, since: 100 });
  press();
  showAlert({ ...failed, since: 900 });
  expect(titles()).toEqual([]);
  showAlert({ ...failed, since: 1001 });
  expect(titles()).toEqual(['Error']);
  press();
  jest.useRealTimers();
});

test('whoever logs a member out of the lock can neither read nor answer what the member was asked', () => {
  const answer = jest.fn();
  showAlert({ title: 'Unmatch Rudo?', buttons: [{ text: 'Unmatch', onPress: answer }], onDismiss: answer });
  coverAlerts(true);
  showAlert({ title: 'Photo removed' });
  dropAlerts();
  coverAlerts(false);
  expect(titles()).toEqual(["You're logged out"]);
  press();
  expect([titles(), answer.mock.calls]).toEqual([[], []]);
});

test('what waits for a member who left is never shown', () => {
  coverAlerts(true);
  showAlert({ title: 'Photo removed' });
  dropAlerts();
  coverAlerts(false);
  expect(titles()).toEqual([]);
});

import { Alert } from 'react-native';

// The phone's own form; a plain import gives the browser's.
const { isAlertOpen, showSystemAlert } = jest.requireActual<typeof import('./systemAlert')>('./systemAlert.ts');

test('the second tap of a double tap on what opened an alert is no answer to it', () => {
  jest.useFakeTimers();
  const alert = jest.spyOn(Alert, 'alert').mockReturnValue();
  const remove = jest.fn();
  const press = () => alert.mock.lastCall?.[2]?.[0]?.onPress?.();
  showSystemAlert({ title: 'Remove it?', buttons: [{ text: 'Remove', onPress: remove }] });
  jest.advanceTimersByTime(200);
  press();
  // The system has closed it by then.
  expect(alert).toHaveBeenCalledTimes(2);
  expect([remove.mock.calls.length, isAlertOpen()]).toEqual([0, true]);
  jest.advanceTimersByTime(400);
  press();
  expect([remove.mock.calls.length, isAlertOpen()]).toEqual([1, false]);
  jest.useRealTimers();
});

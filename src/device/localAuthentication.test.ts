import { authenticateAsync } from 'expo-local-authentication';

jest.mock('expo-local-authentication', () => ({ authenticateAsync: jest.fn() }));

// The phone's own form; a plain import gives the browser's.
const { authenticateMember } = jest.requireActual<typeof import('./localAuthentication')>('./localAuthentication.ts');

test.each([
  { answer: { success: true }, isOpen: true },
  { answer: { success: false, error: 'user_cancel' }, isOpen: false },
  // What Android says without a screen lock.
  { answer: { success: false, error: 'not_enrolled' }, isOpen: false },
] as const)('$answer opens the app: $isOpen', async ({ answer, isOpen }) => {
  jest.mocked(authenticateAsync).mockResolvedValue(answer);
  expect(await authenticateMember({ message: 'Unlock', cancelLabel: 'Cancel' })).toBe(isOpen);
});

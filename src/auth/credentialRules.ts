/** What the sign-in forms hand to the shell, as typed. */
export interface EmailCredentials {
  email: string;
  password: string;
}

export interface UsernameCredentials {
  username: string;
  password: string;
}

export const PASSWORD_MIN_LENGTH = 8;

const SPECIAL_CHARACTERS = "!@#$%^&*()_+-=[]{}|;:',.<>?/`~";

export interface PasswordRule {
  key: string;
  /** The rule's words in the checklist. */
  label: string;
  /** The rule's words in the message that tells what a password lacks. */
  missing: string;
  met: (password: string) => boolean;
}

const hasCharacter = (password: string, fits: (character: string) => boolean): boolean => [...password].some(fits);

export const PASSWORD_RULES: readonly PasswordRule[] = [
  {
    key: 'length',
    label: `At least ${PASSWORD_MIN_LENGTH} characters`,
    missing: `at least ${PASSWORD_MIN_LENGTH} characters`,
    met: (password) => password.length >= PASSWORD_MIN_LENGTH,
  },
  {
    key: 'uppercase',
    label: 'An uppercase letter',
    missing: 'an uppercase letter',
    met: (password) => hasCharacter(password, (character) => character.toLowerCase() !== character),
  },
  {
    key: 'lowercase',
    label: 'A lowercase letter',
    missing: 'a lowercase letter',
    met: (password) => hasCharacter(password, (character) => character.toUpperCase() !== character),
  },
  {
    key: 'number',
    label: 'A number',
    missing: 'a number',
    met: (password) => /[0-9]/.test(password),
  },
  {
    key: 'special',
    label: 'A special character (such as ! or #)',
    missing: 'a special character (such as ! or #)',
    met: (password) => hasCharacter(password, (character) => SPECIAL_CHARACTERS.includes(character)),
  },
];

const isAscii = (text: string): boolean => [...text].every((character) => character <= '\u007f');

const joinRequirements = (phrases: readonly string[]): string =>
  [phrases.slice(0, -1).join(', '), ...phrases.slice(-1)].filter(Boolean).join(' and ');

/** What to tell the member about a new password, or null when it will do. */
export function passwordProblem(password: string): string | null {
  // The service has rules of its own for other alphabets, and decides.
  if (!isAscii(password)) return null;
  const unmet = PASSWORD_RULES.filter((rule) => !rule.met(password));
  if (unmet.length === 0) return null;
  const others = joinRequirements(unmet.filter(({ key }) => key !== 'length').map(({ missing }) => missing));
  if (unmet[0]?.key !== 'length') return `Password must include ${others}.`;
  return `Password must be at least ${PASSWORD_MIN_LENGTH} characters${others && ` and include ${others}`}.`;
}

const USERNAME = /^[a-z0-9_][a-z0-9_.]{2,29}$/;

/** What to tell the member about a new user name, or null when it will do. */
export const usernameProblem = (username: string): string | null =>
  USERNAME.test(username.trim().toLowerCase())
    ? null
    : 'Username must be 3 to 30 characters, using only letters, numbers, underscores or dots (no spaces).';

import { loginUser, readErrorMessage, signupUser } from './signInCalls';

const GENERAL = "We couldn't complete your request right now. Please try again.";
const TOO_MANY = 'Too many attempts. Please wait a minute and try again.';

test.each([
  { name: 'an ordinary sentence', status: 401, body: { detail: ' Wrong password. ' }, text: 'Wrong password.' },
  { name: "a machine's words", status: 500, body: { detail: 'INTERNAL server error.' }, text: GENERAL },
  { name: 'no JSON', status: 502, body: '<html>', text: GENERAL },
  { name: 'a blank detail', status: 400, body: { detail: '  ' }, text: GENERAL },
  {
    name: 'the password field',
    status: 422,
    body: { detail: [{ loc: ['body', 'password'], msg: 'x' }] },
    text: 'Please enter your password.',
  },
  {
    name: 'another field',
    status: 422,
    body: { detail: [{ loc: ['body', 'dob'], msg: 'Too young' }] },
    text: 'Too young',
  },
  { name: 'a damaged list', status: 422, body: { detail: [null] }, text: 'Invalid input' },
  { name: 'the rate limit', status: 429, body: { detail: ' Rate Limit exceeded ' }, text: TOO_MANY },
  { name: 'another 429', status: 429, body: { detail: 'Locked for an hour.' }, text: 'Locked for an hour.' },
  { name: 'an empty 404', status: 404, body: '', text: "We couldn't complete your request (404). Please try again." },
])('a refusal reads well: $name', async ({ status, body, text }) => {
  const response = new Response(typeof body === 'string' ? body : JSON.stringify(body), { status });
  expect(await readErrorMessage(response)).toBe(text);
});

describe('requests', () => {
  const fetchMock = jest.spyOn(globalThis, 'fetch');
  afterAll(() => fetchMock.mockRestore());

  test('identifiers are tidied, passwords are not, blank extras stay away', async () => {
    fetchMock.mockResolvedValue(Response.json({ access_token: 'a', refresh_token: 'r', email: 'Rudo@x.example' }));
    const session = await signupUser(' Rudo@X.example ', ' Pass ', undefined, '  ');
    expect(session.accountKey).toBe('rudo@x.example');
    const sent = JSON.parse(String(fetchMock.mock.lastCall?.[1]?.body));
    expect(sent).toMatchObject({ email: 'rudo@x.example', password: ' Pass ', device_platform: 'android' });
    expect(sent).not.toHaveProperty('referral_code');
  });

  test.each([
    { name: 'no tokens', reply: () => Response.json({ email: 'rudo@x.example' }), text: GENERAL },
    { name: 'no JSON', reply: () => new Response('<html>'), text: GENERAL },
    {
      name: 'no network',
      reply: () => {
        throw new TypeError('Failed to fetch');
      },
      text: 'Cannot reach Livoza right now. Check your connection and try again.',
    },
  ])('a sign-in fails with words for the member: $name', async ({ reply, text }) => {
    fetchMock.mockImplementation(async () => reply());
    await expect(loginUser('rudo@x.example', 'x')).rejects.toThrow(text);
  });
});

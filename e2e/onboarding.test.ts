import { SEED_PASSWORD } from '../standin/seeds';
import { asStored } from '../standin/storedTexts';
import { field, heading, hear, submit } from './forms';
import { button, submitLogin, tab } from './member';
import {
  closeBrowser,
  holdAnswer,
  isInSight,
  loseNetwork,
  onPhone,
  type Phone,
  regainNetwork,
  resizePhone,
  until,
} from './phone';
import { addPhotos, answerPage, answerPages, FIRST_QUESTION, goOn } from './wizard';

afterAll(closeBrowser);

const NEWCOMER = 'newcomer@livoza.example';
const NO_PHONE_NUMBERS = "Phone numbers aren't allowed on profiles.";

function memberOf({ standin }: Phone, email = NEWCOMER) {
  const member = standin.world.members.find((one) => one.email === email);
  if (!member) throw new Error('Nobody is there.');
  return member;
}

const BIO = 'Teacher, choir alto & slow cook.';

const CHIPO = asStored({
  status: 'active',
  name: 'Chipo',
  dob: '1998-03-14',
  gender: 'Woman',
  height_cm: 168,
  location: { city: 'Harare' },
  university: 'Midlands State University',
  class_year: 'Senior',
  intent: 'Long-term',
  bio: BIO,
  interests: ['Music', 'Cooking', 'Hiking'],
  prompts: [{ question: 'My totem is…', answer: 'Soko, and proud of it' }],
  relationship_type: 'Monogamy',
  ethnicity: ['African'],
  children: "Don't have children",
  family_plans: 'Open to children',
  religion: 'Catholic',
  drinking: 'Socially',
  dating_preferences: ['Men'],
  hidden: ['show_ethnicity', 'show_religion'],
});

/** What a member has answered who was there before; the steps from then on are the journey's. */
const HALF_DONE = {
  ...CHIPO,
  status: 'draft' as const,
  location: { lat: -17.8, lng: 31, city: 'Harare', state: null, country: 'Zimbabwe' },
};

test('a new member signs up, answers every question and stands in the app with exactly that profile', () =>
  onPhone('empty', async (phone) => {
    const { page } = phone;
    const email = 'chipo@mail.example';
    await button(page, 'Create account').click();
    await button(page, 'Continue with email').click();
    const passwords = { Password: SEED_PASSWORD, 'Confirm password': SEED_PASSWORD };
    await submit(page, { 'Email address': email, ...passwords }, 'Create account');
    await submit(page, { '6-digit code': '123456' }, 'Verify');
    await answerPages(page, FIRST_QUESTION, "What's your gender?");
    // A press right after the page has changed is taken for the second half of a double tap.
    await page.waitForTimeout(350);
    await page.goBack();
    await heading(page, "When's your birthday?").waitFor();
    await goOn(page);
    await answerPages(page, "What's your gender?");
    await goOn(page, 'Finish');
    await tab(page, 'Profile').waitFor();

    const member = memberOf(phone, email);
    await until('the profile is out', () => member.profile.status === 'active');
    expect(member.profile).toMatchObject(CHIPO);
    expect(member.photos).toHaveLength(2);
    expect([member.matchmaker, member.freeTimes.length]).toEqual([true, 2]);
  }));

test('closed, killed without a network and opened on another phone, the wizard goes on where it was', () =>
  onPhone('gates', async (phone) => {
    const { page, restart } = phone;
    await submitLogin(page, NEWCOMER);
    await answerPage(page, FIRST_QUESTION);
    await heading(page, "When's your birthday?").waitFor();
    // "Log out" comes in its place.
    await button(page, 'Back').dblclick();
    await answerPages(page, FIRST_QUESTION, 'Where are you based?');
    // Whatever lies in its place on the next step is not chosen with it.
    await button(page, 'Skip for now').dblclick();
    await heading(page, "What's your relationship style?").waitFor();
    await page.waitForTimeout(450);
    expect(await page.getByRole('radio', { checked: true }).count()).toBe(0);
    await goOn(page, 'Back');
    await answerPages(page, 'Where are you based?', 'How do you describe your ethnicity?');
    await restart();
    await heading(page, 'How do you describe your ethnicity?').waitFor();

    await loseNetwork(page);
    await answerPages(page, 'How do you describe your ethnicity?', 'Share a short bio');
    await field(page, 'Your bio').fill('Teacher and');
    await page.waitForTimeout(450);
    await restart();
    await heading(page, 'Share a short bio').waitFor();
    expect(await field(page, 'Your bio').inputValue()).toBe('Teacher and');
    await answerPages(page, 'Share a short bio', 'Upload your best photos');

    await regainNetwork(page);
    await answerPages(page, 'Upload your best photos', 'How tall are you?');
    await until('the service has all of it', () => memberOf(phone).photos.length === 2);
    expect(memberOf(phone).profile).toMatchObject({ bio: CHIPO.bio, hidden: CHIPO.hidden, status: 'draft' });

    const other = await phone.another();
    await submitLogin(other.page, NEWCOMER);
    await answerPages(other.page, 'How tall are you?', 'Never miss a message from someone great');
    // The first phone goes on without a word of what the other one has answered.
    await answerPage(page, 'How tall are you?');
    await heading(page, 'Add your school or institution').waitFor();
    const heard = page.waitForResponse(
      (response) => response.url().endsWith('/onboarding-draft') && response.request().postDataJSON().step === 16,
    );
    await goOn(page);
    await heard;
    expect(memberOf(phone).profile).toMatchObject({ university: CHIPO.university, prompts: CHIPO.prompts });
    await answerPages(other.page, 'Never miss a message from someone great');
    await goOn(other.page, 'Finish');
    await tab(other.page, 'Profile').waitFor();
    await until('the profile is out', () => memberOf(phone).profile.status === 'active');
    expect(memberOf(phone).profile).toMatchObject(CHIPO);
    // The first phone needn't ask again what the other one has answered.
    await phone.emit('appState', 'background');
    await phone.emit('appState', 'active');
    await tab(page, 'Profile').waitFor();
  }));

test('a disguised phone number, a late refusal and a slow service cost no word of the member', () =>
  onPhone('gates', async (phone) => {
    const { page, standin } = phone;
    memberOf(phone).profile = { ...memberOf(phone).profile, ...HALF_DONE, bio: '', interests: [] };
    await submitLogin(page, NEWCOMER);
    await heading(page, 'Share a short bio').waitFor();
    await field(page, 'Your bio').fill('Call me: zero seven 7 1 2 3 4 5 6 7');
    await hear(page, NO_PHONE_NUMBERS);
    await goOn(page);
    await heading(page, 'Share a short bio').waitFor();

    // Only the service knows that this is a way to reach somebody.
    const draft = { method: 'PATCH', path: '/profiles/me/onboarding-draft' };
    const refuse = holdAnswer(standin.world, draft);
    await field(page, 'Your bio').fill('Find me on @chipo_sings');
    await button(page, 'Continue').dblclick();
    await heading(page, 'Add your interests').waitFor();
    refuse();
    await hear(page, "Social media handles, links and email addresses aren't allowed");
    await goOn(page, 'Back');
    await hear(page, "Social media handles, links and email addresses aren't allowed");
    expect(await field(page, 'Your bio').inputValue()).toBe('Find me on @chipo_sings');
    await field(page, 'Your bio').fill(BIO);
    await page.getByRole('alert').waitFor({ state: 'detached' });
    await answerPages(page, 'Share a short bio', 'Upload your best photos');
    await until('the service has the bio', () => memberOf(phone).profile.bio === CHIPO.bio);
  }));

test('a photo that the service refuses is shown as failed, replaced, and the launch waits for the new one', () =>
  onPhone('gates', async (phone) => {
    const { page, standin, restart } = phone;
    memberOf(phone).profile = { ...memberOf(phone).profile, ...HALF_DONE };
    const uploads = { method: 'POST', path: '/profiles/me/photos/uploads' };
    standin.world.faults.push({ ...uploads, times: 1, status: 400, body: { detail: 'Unsupported file type' } });
    await submitLogin(page, NEWCOMER);
    await heading(page, 'Upload your best photos').waitFor();
    await addPhotos(page, ['chipo-1']);
    await page.getByLabel('Upload failed').waitFor();
    await button(page, 'Remove photo 1').click();
    await addPhotos(page, ['chipo-1']);
    await until('one photo is there', () => memberOf(phone).photos.length === 1);

    const slow = { method: 'PUT', path: '/uploads', times: 1, delayMs: 9_000 };
    standin.world.faults.push(slow);
    await addPhotos(page, ['chipo-2']);
    await goOn(page);
    await heading(page, 'Review and launch').waitFor();
    await goOn(page, 'Finish');
    await heading(page, 'Finalizing your profile').waitFor();
    await tab(page, 'Profile').waitFor({ timeout: 20_000 });
    await until('the profile is out', () => memberOf(phone).profile.status === 'active');
    expect(memberOf(phone).photos).toHaveLength(2);
    await restart();
    await tab(page, 'Profile').waitFor();
  }));

test('a launch that waits without a network goes on as soon as there is one', () =>
  onPhone('gates', async (phone) => {
    const { page } = phone;
    memberOf(phone).profile = { ...memberOf(phone).profile, ...HALF_DONE };
    await submitLogin(page, NEWCOMER);
    await heading(page, 'Upload your best photos').waitFor();
    await loseNetwork(page);
    await addPhotos(page, ['chipo-1', 'chipo-2']);
    await goOn(page);
    await heading(page, 'Review and launch').waitFor();
    await goOn(page, 'Finish');
    await heading(page, 'Finalizing your profile').waitFor();
    await page.waitForTimeout(1_000);
    await regainNetwork(page);
    await tab(page, 'Profile').waitFor();
    await until('the profile is out', () => memberOf(phone).profile.status === 'active');
  }));

test('the last questions are answered without a network, and a restart forgets neither them nor their answers', () =>
  onPhone('gates', async (phone) => {
    const { page, restart } = phone;
    const member = memberOf(phone);
    member.profile = { ...member.profile, ...HALF_DONE };
    member.photos = memberOf(phone, 'ready@livoza.example').photos;
    await submitLogin(page, NEWCOMER);
    await heading(page, 'Review and launch').waitFor();
    await goOn(page, 'Back');
    await heading(page, 'When are you usually free?').waitFor();
    await goOn(page, 'Back');
    await heading(page, 'Let Livoza find you matches?').waitFor();
    await loseNetwork(page);
    await goOn(page, 'Yes, find me matches');
    await hear(page, "We couldn't save your choice.");
    await goOn(page);
    await heading(page, 'When are you usually free?').waitFor();
    await page.getByRole('checkbox', { name: 'Wednesday 6 PM' }).click();
    await restart();
    await button(page, 'Back').waitFor();
    // Less than a question is waited for.
    await page.getByRole('checkbox', { name: 'Wednesday 6 PM', checked: true }).waitFor({ timeout: 5_000 });
    await goOn(page);
    await heading(page, 'Review and launch').waitFor();
    await restart();
    await heading(page, 'Review and launch').waitFor();

    await regainNetwork(page);
    // A page that was loaded without a network isn't told when there is one.
    await phone.emit('appState', 'background');
    await phone.emit('appState', 'active');
    await until('the service has heard both', () => member.matchmaker === true && member.freeTimes.length > 0);
    expect(member.freeTimes).toEqual([{ weekday: 2, hour: 18, minute: 0 }]);
  }));

test('on a small phone the field stays in sight above the keyboard, and a list opens at its top', () =>
  onPhone('gates', async (phone) => {
    const { page } = phone;
    const member = memberOf(phone);
    member.profile = { ...member.profile, ...HALF_DONE, university: '', class_year: '', prompts: [] };
    member.photos = memberOf(phone, 'ready@livoza.example').photos;
    const size = { width: 320, height: 568 };
    await resizePhone(page, size);
    await submitLogin(page, NEWCOMER);
    await heading(page, 'Choose your prompts').waitFor();
    await goOn(page, 'Back');
    await heading(page, 'Add your school or institution').waitFor();
    await page.getByRole('button', { name: 'Enter manually' }).click();
    await resizePhone(page, { ...size, keyboard: 238 });
    const own = field(page, 'School / institution name');
    await own.fill('Gweru Evening College');
    await page.waitForTimeout(450);
    expect(await isInSight(own)).toBe(true);
    expect(await isInSight(button(page, 'Continue'))).toBe(true);
    await button(page, 'Back to options').click();
    await resizePhone(page, size);
    await page.getByRole('button', { name: 'Change from list' }).click();
    await page.waitForTimeout(450);
    expect(await isInSight(page.getByText('Choose a school or institution'))).toBe(true);
  }));

test('an account that lost an answer, and whose bio the service then refuses, goes from each straight to the review', () =>
  onPhone('gates', async (phone) => {
    const { page, standin } = phone;
    const member = memberOf(phone);
    member.profile = { ...member.profile, ...HALF_DONE, dob: '' };
    member.photos = memberOf(phone, 'ready@livoza.example').photos;
    await submitLogin(page, NEWCOMER);
    await answerPage(page, "When's your birthday?");
    await heading(page, 'Review and launch').waitFor();

    const detail = "Social media handles, links and email addresses aren't allowed on profiles.";
    standin.world.faults.push({ method: 'PUT', path: '/profiles/me', times: 1, status: 400, body: { detail } });
    await goOn(page, 'Finish');
    await heading(page, 'Share a short bio').waitFor();
    await hear(page, detail.slice(0, 40));
    await field(page, 'Your bio').fill('Baker of bread');
    await goOn(page);
    await heading(page, 'Review and launch').waitFor();
    await goOn(page, 'Finish');
    await tab(page, 'Profile').waitFor();
    await until('the profile is out', () => member.profile.status === 'active');
    expect(member.profile).toMatchObject({ ...CHIPO, bio: 'Baker of bread' });
  }));

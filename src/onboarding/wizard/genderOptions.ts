/** How the wizard calls them, by their stored names. */
export const GENDER_LABELS = { Woman: 'Female', Man: 'Male', 'Non-binary': 'Non-binary' } as const;

type OnboardingGender = keyof typeof GENDER_LABELS;

const GENDERS = Object.keys(GENDER_LABELS) as OnboardingGender[];

/** The genders of the service's list that new members can choose, or all three if it has none; and the one chosen. */
export function onboardingGenders(listed: readonly string[], chosen: string): OnboardingGender[] {
  const isListed = (gender: OnboardingGender) => listed.includes(gender);
  return GENDERS.some(isListed) ? GENDERS.filter((gender) => isListed(gender) || gender === chosen) : GENDERS;
}

export const genderLabel = (gender: string): string =>
  GENDERS.find((one) => one === gender) ? GENDER_LABELS[gender as OnboardingGender] : gender;

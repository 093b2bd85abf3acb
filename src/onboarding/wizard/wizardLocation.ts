import { getCurrentPosition, getLocationPermission, requestLocationPermission } from '../../device/location';
import { updateCurrentLocation } from '../../services/api/accountApi';
import { settleWithin } from '../../services/requests/settleWithin';
import type { StructuredLocation } from '../../services/structuredLocation';
import { answer, currentStep, saveStepBehind, type Wizard } from './wizard';
import { skipStep } from './wizardWalk';

const POSITION_LIMIT_MS = 10_000;
const NO_LOCATION = { location: null, locationPermission: 'denied' } as const;

const isHere = (wizard: Wizard): boolean => wizard.memory.isOpen && currentStep(wizard) === 'location';

/** The place where the phone is, as the service names it; null when that can't be told. */
async function findPlace(): Promise<StructuredLocation | null> {
  const position = await settleWithin(getCurrentPosition(), POSITION_LIMIT_MS);
  return (position && (await updateCurrentLocation(position.latitude, position.longitude))) ?? null;
}

async function takePlace(wizard: Wizard): Promise<void> {
  wizard.state.setState({ locationRefused: null });
  // Known before the place is: whoever goes on meanwhile has not refused.
  answer(wizard, { locationPermission: 'granted' });
  const location = await findPlace().catch(() => null);
  if (!isHere(wizard)) return;
  if (location) answer(wizard, { location });
  saveStepBehind(wizard, 'location', 'next');
}

function refuse(wizard: Wizard): void {
  answer(wizard, NO_LOCATION);
  saveStepBehind(wizard, 'location', 'skip');
}

async function whileLocating(wizard: Wizard, work: () => Promise<void>): Promise<void> {
  if (wizard.state.getState().isLocating) return;
  wizard.state.setState({ isLocating: true });
  await work().finally(() => wizard.state.setState({ isLocating: false }));
}

/** Asks the member for the permission. Never rejects. */
export const takeCurrentLocation = (wizard: Wizard): Promise<void> =>
  whileLocating(wizard, async () => {
    const permission = await requestLocationPermission().catch(() => null);
    if (!isHere(wizard)) return;
    if (permission?.status === 'granted') return takePlace(wizard);
    wizard.state.setState({ locationRefused: permission?.canAskAgain === false ? 'for good' : 'this time' });
    refuse(wizard);
  });

/** Looks for the place without a press of the member, where the phone may tell it already. */
export async function locateQuietly(wizard: Wizard): Promise<void> {
  if (wizard.state.getState().answers.locationPermission === 'granted') return;
  await whileLocating(wizard, async () => {
    const permission = await getLocationPermission().catch(() => null);
    if (permission?.status === 'granted' && isHere(wizard)) await takePlace(wizard);
  });
}

export function skipLocation(wizard: Wizard): void {
  skipStep(wizard, 'location', NO_LOCATION);
}

/*
 * Offers verification once to an account with an active profile and no verification yet. The
 * effect leaves the waiting to inviteOnce, which raises the sheet through show; either button
 * lowers it again.
 */
import { useEffect } from 'react';
import { getProfileStatusBundle } from '../services/api/statusBundle';
import { inviteOnce } from './invitation';
import { PromptSheet } from './PromptSheet';
import { VERIFY_PROMPT_SEEN_KEY_PREFIX } from './promptKeys';
import type { PromptNavigation } from './quietTabTurn';
import { usePromptOnScreen } from './usePromptOnScreen';

const NAME = 'verify-profile';
const SETTLE_MS = 1200;

/**
 * Runs before the wait and again when the moment comes, so a status that has left 'none' meanwhile
 * keeps the sheet away.
 */
async function neverVerified(): Promise<boolean> {
  const { profile, verification_status } = await getProfileStatusBundle();
  return profile.status === 'active' && verification_status === 'none';
}

interface VerifyProfilePromptProps {
  enabled: boolean;
  accountKey: string;
  navigation: PromptNavigation;
  onVerify: () => void;
}

export function VerifyProfilePrompt({ enabled, accountKey, navigation, onVerify }: VerifyProfilePromptProps) {
  const [isUp, show] = usePromptOnScreen(NAME);
  useEffect(() => {
    // An empty key would leave the bare prefix as marker, one entry for different accounts.
    if (!enabled || !accountKey) return;
    const end = inviteOnce({
      name: NAME,
      marker: VERIFY_PROMPT_SEEN_KEY_PREFIX + accountKey,
      isWanted: neverVerified,
      navigation,
      settleMs: SETTLE_MS,
      show: () => show(true),
    });
    // The wait ends first, so that it can't raise the sheet after this has lowered it.
    return () => {
      end();
      show(false);
    };
  }, [enabled, accountKey, navigation, show]);

  const verify = () => {
    show(false);
    onVerify();
  };
  return (
    <PromptSheet
      visible={isUp}
      icon="shield-checkmark"
      tone="gold"
      title="Get verified"
      claim="Verified profiles get 2x more matches."
      body="It takes a minute: one quick selfie."
      action={{ label: 'Verify now', onPress: verify }}
      closeLabel="Not now"
      onClose={() => show(false)}
    />
  );
}

import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { useStore } from 'zustand';
import { showAlert } from '../device/alert';
import { rejectDailyIntroduction } from '../services/api/dailyApi';
import { toFiniteNumber } from '../services/finiteNumber';
import { getErrorMessage } from '../services/requests/errorText';
import { whileSameMember } from '../services/session/sameMember';
import { haptic } from '../ui/haptic';
import { useTellFailure } from '../ui/useTellFailure';
import type { ChatPerson, ChatRouteParams } from './chatRouteParams';
import { conversations, getHeldMessages } from './conversation/conversations';
import { forgetMatch } from './conversation/forgetPerson';

/** True when the service has taken it, and the same member is still there. */
async function turnDown(introductionId: number, fail: (why: string) => void): Promise<boolean> {
  const isSame = whileSameMember();
  try {
    await rejectDailyIntroduction(introductionId);
    if (isSame()) haptic.success();
    return isSame();
  } catch (error) {
    if (isSame()) fail(getErrorMessage(error) || 'Unable to remove this Daily intro right now.');
    return false;
  }
}

/** The offer to turn down whom Daily introduced. It stands until the member has written. */
export function useDailyIntro(
  matchId: number,
  { userId, name }: ChatPerson,
  params: ChatRouteParams,
  close: () => void,
) {
  const navigation = useNavigation();
  const tellFailure = useTellFailure();
  const [isDeclining, setDeclining] = useState(false);
  const hasWritten = useStore(
    conversations,
    () => getHeldMessages(matchId)?.some(({ sender, failed }) => sender === 'me' && !failed) ?? false,
  );
  const introductionId = toFiniteNumber(params.dailyIntroductionId);
  const endOffer = () => {
    if (params.dailyCanReject) navigation.setParams({ dailyCanReject: false } as never);
  };

  const decline = async (id: number) => {
    setDeclining(true);
    if (await turnDown(id, (why) => tellFailure({ why, what: `Daily intro with ${name}`, title: 'Not updated' }))) {
      close();
      forgetMatch(matchId, userId ?? undefined);
    }
    setDeclining(false);
  };

  return {
    isOffered: Boolean(introductionId) && params.dailyCanReject === true && !hasWritten,
    isDeclining,
    endOffer,
    askToDecline: () =>
      showAlert({
        title: 'Not interested?',
        message: `This will remove your Daily intro with ${name}. They won't be notified.`,
        buttons: [
          { text: 'Cancel', style: 'cancel' },
          {
            text: 'Not interested',
            style: 'destructive',
            onPress: () => introductionId && void decline(introductionId),
          },
        ],
      }),
  };
}

import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { useStore } from 'zustand';
import { showAlert } from '../device/alert';
import { rejectDailyIntroduction } from '../services/dailyApi';
import { getErrorMessage } from '../services/errorText';
import { whileSameMember } from '../services/sameMember';
import { haptic } from '../ui/haptic';
import { endChatConversation } from './chatEngine';
import { type ChatRouteParams, toRouteNumber } from './chatRouteParams';
import { conversations, getHeldMessages } from './conversations';

/** The offer to turn down whom Daily introduced. It stands until the member has written. */
export function useDailyIntro(matchId: number, name: string, params: ChatRouteParams, close: () => void) {
  const navigation = useNavigation();
  const [isDeclining, setDeclining] = useState(false);
  const hasWritten = useStore(
    conversations,
    () => getHeldMessages(matchId)?.some(({ sender, failed }) => sender === 'me' && !failed) ?? false,
  );
  const introductionId = toRouteNumber(params.dailyIntroductionId);
  const endOffer = () => {
    if (params.dailyCanReject) navigation.setParams({ dailyCanReject: false } as never);
  };

  async function decline(id: number): Promise<void> {
    const isSame = whileSameMember();
    setDeclining(true);
    try {
      await rejectDailyIntroduction(id);
      if (!isSame()) return;
      haptic.success();
      close();
      endChatConversation(matchId);
    } catch (error) {
      const message = getErrorMessage(error) || 'Unable to remove this Daily intro right now.';
      if (isSame()) showAlert({ title: 'Not updated', message });
    } finally {
      setDeclining(false);
    }
  }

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

import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { BottomSheet } from '../ui/BottomSheet';
import { Button } from '../ui/Button';
import { TextArea } from '../ui/TextArea';
import { space } from '../ui/tokens';
import { type RatingAnswer, sendRatingAnswer } from './appRatingApi';
import { openRatingCard } from './happyMoments';
import { PromptWords } from './PromptWords';
import type { PromptNavigation } from './quietTabTurn';
import { awaitHappyMoment, type ShownRating } from './ratingTurn';
import { sendRatingWords } from './ratingWords';
import { usePromptOnScreen } from './usePromptOnScreen';

const NAME = 'app-rating';
/** The sheet is gone before the store's card comes. */
const CARD_AFTER_MS = 350;
const THANKS_MS = 1400;
const FEEDBACK_MAX = 2000;

interface AppRatingPromptProps {
  enabled: boolean;
  accountKey: string;
  navigation: PromptNavigation;
}

/** Asks a member who has just had a good moment whether they like the app: who does may rate it, who doesn't tells us. */
export function AppRatingPrompt({ enabled, accountKey, navigation }: AppRatingPromptProps) {
  const [isUp, show] = usePromptOnScreen(NAME);
  const [rating, setRating] = useState<ShownRating | null>(null);
  const mayShow = useEffectEvent(() => enabled && !isUp);
  useEffect(() => {
    if (!accountKey) return;
    return awaitHappyMoment({
      navigation,
      mayShow: () => mayShow(),
      show: (shown) => {
        setRating(shown);
        show(true);
      },
    });
  }, [accountKey, navigation, show]);
  return isUp && rating && <RatingSheet rating={rating} onHide={() => show(false)} />;
}

interface RatingSheetProps {
  rating: ShownRating;
  onHide: () => void;
}

function RatingSheet({ rating, onHide }: RatingSheetProps) {
  const [step, setStep] = useState<'ask' | 'fix' | 'thanks'>('ask');
  const [feedback, setFeedback] = useState('');
  useEffect(() => {
    if (step !== 'thanks') return;
    const timer = setTimeout(onHide, THANKS_MS);
    return () => clearTimeout(timer);
  }, [step, onHide]);

  const answer = (given: RatingAnswer) => sendRatingAnswer(rating.id, given);
  const like = () => {
    answer('yes');
    onHide();
    setTimeout(() => void openRatingCard(), CARD_AFTER_MS);
  };
  const dislike = () => {
    answer('no');
    setStep('fix');
  };
  const send = () => {
    void sendRatingWords({ ...rating, feedback: feedback.trim() });
    setStep('thanks');
  };
  const close = () => {
    if (step === 'ask') answer('closed');
    onHide();
  };
  return (
    <BottomSheet visible onClose={close}>
      {step === 'ask' && (
        <>
          <PromptWords icon="heart" title="Enjoying Livoza?" />
          <View style={styles.buttons}>
            <Button label="Yes, I am!" onPress={like} />
            <Button variant="ghost" label="Not really" onPress={dislike} />
          </View>
        </>
      )}
      {step === 'fix' && (
        <>
          <PromptWords icon="chatbubble-ellipses" title="What should we fix?" />
          <TextArea
            label="What should we fix?"
            placeholder="Tell us what would make Livoza better"
            limit={FEEDBACK_MAX}
            value={feedback}
            onChangeText={setFeedback}
          />
          <View style={styles.buttons}>
            <Button label="Send" disabled={!feedback.trim()} onPress={send} />
            <Button variant="ghost" label="Skip" onPress={onHide} />
          </View>
        </>
      )}
      {step === 'thanks' && <PromptWords icon="chatbubble-ellipses" body="Thank you. We read every one." />}
    </BottomSheet>
  );
}

const styles = StyleSheet.create({ buttons: { gap: space.xs, marginTop: space.md } });

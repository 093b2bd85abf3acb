import { useIsFocused, useNavigation } from '@react-navigation/native';
import { type ReactNode, useDeferredValue, useEffect, useState } from 'react';
import { RefreshControl, StyleSheet, View } from 'react-native';
import { KeyboardAwareScrollView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { getProfileCompletionState } from '../answers/profileCompletion';
import { FORM_KEYBOARD_DISMISS } from '../device/keyboardDismiss';
import {
  type AgeRange,
  calculateDiscoveryAgeFromDob,
  getEffectiveDiscoveryAgeRange,
} from '../discovery/discoveryAgeRange';
import { messageToSend } from '../discovery/introductionTexts';
import type { UserProfile } from '../services/profileRecords';
import { refreshLoad } from '../services/sharedLoad';
import { ProfileSkeleton } from '../ui/ProfileSkeleton';
import { PROFILE_SIDE_GUTTER } from '../ui/profilePhotoFrame';
import { SavedNotice } from '../ui/SavedNotice';
import { SwitchRow } from '../ui/SwitchRow';
import { useAppTheme } from '../ui/ThemeProvider';
import { useTabBarHideOnScroll } from '../ui/tabBarFrame';
import { GUTTER, space } from '../ui/tokens';
import { DailyIntroCard } from './DailyIntroCard';
import { DailyQuizPanel } from './DailyQuizPanel';
import { DailyHeader, DailyOff, DailyUnavailable, NobodyWaiting, ProfileNotReady } from './DailyStates';
import { followDailyNews, openDailyDay, setDailyAvailability, visitDailyDay } from './dailyDay';
import { chooseAnswer, goBack, stopAdvancing } from './dailyQuiz';
import { type DailyState, isQuizDone, waitingIntroductions } from './dailyState';
import { formatNextBatchCountdown } from './dailyTexts';
import { type DailyView, isOfSavedDay, selectDailyView } from './dailyView';
import { useNextFromTop } from './nextFromTop';
import { useDailyExplainer } from './useDailyExplainer';

export interface DailyScreenProps {
  accountKey: string;
  userProfile: UserProfile | null;
  heightDisplayUnit: 'm' | 'ft';
  ageRange: AgeRange;
}

/** The two buttons under a message stay above the keyboard with it. */
const ROOM_FOR_BUTTONS = 76;
const ROOM_FOR_TAB_BAR = 104;

const UNAVAILABLE = {
  nothingSaved: "We couldn't refresh Daily right now. Your saved quiz has not been changed.",
  quizMissing: "We couldn't confirm your Daily status right now. Your saved quiz has not been changed.",
  peopleMissing: "We couldn't refresh today's introductions. Your completed quiz is still saved.",
};

/** The Daily tab: a short quiz, then the few people who were picked for this member today. */
export function DailyScreen({ accountKey, userProfile, heightDisplayUnit, ageRange }: DailyScreenProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const isFocused = useIsFocused();
  const { scrollProps } = useTabBarHideOnScroll();
  const { hold, leave } = useNextFromTop();
  const { min, max } = getEffectiveDiscoveryAgeRange(ageRange, calculateDiscoveryAgeFromDob(userProfile?.dob));
  const [day] = useState(() => openDailyDay({ accountKey, ageRange: { min, max } }));
  const state = useStore(day.state);
  const { today, isRefreshing, isSwitching } = state;
  const view = selectDailyView(state);

  useEffect(() => followDailyNews(day), [day]);
  useEffect(() => {
    if (isFocused) return visitDailyDay(day, { accountKey, ageRange: { min, max } });
  }, [day, isFocused, accountKey, min, max]);
  useEffect(() => () => stopAdvancing(day), [day]);

  const isReady = Boolean(isQuizDone(state) && today?.profile_ready);
  const hasPeople = isReady && Boolean(today?.enabled);
  useDailyExplainer(hasPeople && state.hasLoaded && isFocused);

  const onRefresh = () => void refreshLoad(day);
  return (
    <KeyboardAwareScrollView
      {...scrollProps}
      ref={hold}
      bottomOffset={ROOM_FOR_BUTTONS}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode={FORM_KEYBOARD_DISMISS}
      showsVerticalScrollIndicator={false}
      refreshControl={<RefreshControl refreshing={isRefreshing} onRefresh={onRefresh} />}
      style={{ backgroundColor: colors.background }}
      contentContainerStyle={[
        styles.content,
        { paddingTop: insets.top, paddingBottom: insets.bottom + ROOM_FOR_TAB_BAR },
      ]}
    >
      <DailyHeader
        streak={today?.streak?.current ?? 0}
        countdown={hasPeople ? formatNextBatchCountdown(today?.next_batch_at, state.now) : null}
      />
      {state.problem !== null && isOfSavedDay(view) && (
        <SavedNotice
          title="Showing your saved Daily"
          text="Refresh failed. Your quiz and introductions are still saved, and we’ll retry automatically."
          retryLabel="Retry Daily refresh"
          isRefreshing={isRefreshing}
          onRetry={onRefresh}
        />
      )}
      {isReady && today && !today.enabled && (
        <SwitchRow
          label="Available for matching today"
          isOn={isSwitching}
          disabled={isSwitching}
          style={styles.availability}
          onChange={(isOn) => void setDailyAvailability(day, isOn)}
        />
      )}
      <Pane
        day={day}
        state={state}
        view={view}
        leave={leave}
        userProfile={userProfile}
        heightUnit={heightDisplayUnit}
        onRefresh={onRefresh}
      />
    </KeyboardAwareScrollView>
  );
}

interface PaneProps {
  day: ReturnType<typeof openDailyDay>;
  state: DailyState;
  view: DailyView;
  leave: ReturnType<typeof useNextFromTop>['leave'];
  userProfile: UserProfile | null;
  heightUnit: 'm' | 'ft';
  onRefresh: () => void;
}

function Pane({ day, state, view, leave, userProfile, heightUnit, onRefresh }: PaneProps) {
  const navigation = useNavigation();
  const { today, quiz, isRefreshing, isSwitching } = state;
  const refresh = { isRefreshing, onRefresh };
  switch (view) {
    case 'loading':
      return <ProfileSkeleton label="Loading Daily" />;
    case 'off':
      return <DailyOff isBusy={isSwitching} onTurnOn={() => void setDailyAvailability(day, true)} />;
    case 'quiz':
      return (
        quiz && (
          <DailyQuizPanel
            quiz={quiz}
            progress={state.progress}
            quizPhase={state.quizPhase}
            quizTurn={state.quizTurn}
            onChoose={(questionId, option) => chooseAnswer(day, questionId, option)}
            onBack={() => goBack(day)}
          />
        )
      );
    case 'people':
      return (
        <People>
          {waitingIntroductions(state).map((introduction, index) => (
            <DailyIntroCard
              key={introduction.id}
              day={day}
              introduction={introduction}
              now={state.now}
              heightUnit={heightUnit}
              onAnswer={(card, answer) => leave({ card, isFirst: index === 0, answer })}
              onOpenProfile={(card) =>
                navigation.navigate('FullProfile', {
                  card,
                  dailyIntroductionId: introduction.id,
                  dailyMessage: messageToSend(day.messages.getState()[introduction.id]),
                  heightDisplayUnit: heightUnit,
                })
              }
            />
          ))}
        </People>
      );
    case 'nobody':
      return <NobodyWaiting isAllDone={Boolean(today?.introductions.length)} {...refresh} />;
    case 'notReady':
      return (
        <ProfileNotReady
          missing={getProfileCompletionState(userProfile).missingItems.map(({ label }) => label)}
          onOpenProfile={() => navigation.navigate('Home', { screen: 'Profile' })}
          {...refresh}
        />
      );
    default:
      return <DailyUnavailable text={state.problem ?? UNAVAILABLE[view]} {...refresh} />;
  }
}

/** The first card is there at once; those that are scrolled to follow it. */
function People({ children }: { children: ReactNode[] }) {
  const isWhole = useDeferredValue(true, false);
  return <View style={styles.people}>{isWhole ? children : children.slice(0, 1)}</View>;
}

const styles = StyleSheet.create({
  content: { flexGrow: 1 },
  availability: { marginHorizontal: GUTTER, marginBottom: space.md },
  people: { gap: space.xxl, paddingHorizontal: PROFILE_SIDE_GUTTER },
});

import { type RouteProp, useIsFocused, useNavigation, useRoute } from '@react-navigation/native';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { showAlert } from '../device/alert';
import { SongHeaderButton } from '../song/SongHeaderButton';
import { haptic } from '../ui/haptic';
import { IconButton } from '../ui/IconButton';
import { InlineVerifiedBadge } from '../ui/InlineVerifiedBadge';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, space, type } from '../ui/tokens';
import { useCloseScreen } from '../ui/useCloseScreen';
import { useOneAtATime } from '../ui/useOneAtATime';
import { useTellFailure } from '../ui/useTellFailure';
import { buildDetailRows, buildTopPills } from './buildProfileCard';
import type { SwipeDirection } from './DeckCard';
import {
  answerProfile,
  blockProfile,
  type ProfileVisit,
  readIntroduction,
  setReportedProfileAside,
} from './fullProfileActions';
import { ProfileColumn } from './ProfileColumn';
import type { ProfileCard } from './profileCard';
import { SwipeButtons } from './SwipeButtons';
import { useOpenChat } from './swipeNews';

export type FullProfileParams = {
  card: ProfileCard;
  dailyIntroductionId?: number;
  dailyMessage?: string;
  heightDisplayUnit?: 'm' | 'ft';
};

interface FullProfileScreenProps {
  heightDisplayUnit?: 'm' | 'ft';
}

const HEADER_BUTTON_SIZE = 40;

/** Somebody's whole profile, as the screen before handed it over. */
export function FullProfileScreen({ heightDisplayUnit }: FullProfileScreenProps) {
  const { colors } = useAppTheme();
  const { params } = useRoute<RouteProp<{ FullProfile: FullProfileParams | undefined }>>();
  if (!params?.card) {
    return (
      <View style={[styles.missing, { backgroundColor: colors.background }]}>
        <Text style={[type.body, { color: colors.textMuted }]}>Profile not found</Text>
      </View>
    );
  }
  return <FullProfile {...params} heightDisplayUnit={heightDisplayUnit ?? params.heightDisplayUnit ?? 'm'} />;
}

interface FullProfileProps extends FullProfileParams {
  heightDisplayUnit: 'm' | 'ft';
}

function FullProfile({ card, dailyIntroductionId, dailyMessage, heightDisplayUnit }: FullProfileProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const isFocused = useIsFocused();
  const navigation = useNavigation();
  const visit: ProfileVisit = {
    card,
    introduction: readIntroduction(dailyIntroductionId, dailyMessage),
    tellFailure: useTellFailure(),
    close: useCloseScreen('Explore'),
    openChat: useOpenChat(),
  };
  const { running, run } = useOneAtATime<SwipeDirection | 'block'>();

  const answer = (direction: SwipeDirection) =>
    run(direction, () => {
      if (direction === 1) haptic.tap();
      else haptic.soft();
      return answerProfile(visit, direction === 1 ? 'like' : 'pass');
    });
  const report = () => {
    setReportedProfileAside(visit);
    navigation.navigate('SOSReport', {
      reportedUserId: card.id,
      reportedUserName: card.name,
      hasSong: card.song !== null,
    });
  };
  const askWhatToDo = () =>
    showAlert({
      title: 'Report or Block',
      message: `What would you like to do with ${card.name}?`,
      buttons: [
        { text: 'Block', style: 'destructive', onPress: () => run('block', () => blockProfile(visit)) },
        { text: 'Report', onPress: report },
        { text: 'Cancel', style: 'cancel' },
      ],
    });

  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <ScreenHeader
        title={card.name}
        onBack={visit.close}
        mark={card.verified && <InlineVerifiedBadge compact />}
        right={
          <>
            <SongHeaderButton song={card.song} active={isFocused} size={HEADER_BUTTON_SIZE} />
            <IconButton
              name="shield-outline"
              accessibilityLabel="Block or report"
              size={HEADER_BUTTON_SIZE}
              disabled={running !== null}
              onPress={askWhatToDo}
            />
          </>
        }
      />
      <ScrollView
        showsVerticalScrollIndicator={false}
        contentContainerStyle={{ paddingBottom: insets.bottom + control.action + 44 }}
      >
        <ProfileColumn
          card={card}
          topPills={buildTopPills(card, { heightUnit: heightDisplayUnit, first: 'age' })}
          rows={buildDetailRows(card)}
        />
      </ScrollView>
      <View style={[styles.actions, { bottom: Math.max(insets.bottom, space.md) + space.md }]}>
        <SwipeButtons disabled={running !== null} running={running === 'block' ? null : running} onPress={answer} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  missing: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  actions: { position: 'absolute', left: 0, right: 0, pointerEvents: 'box-none' },
});

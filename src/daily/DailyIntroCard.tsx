import { useRef } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import Animated, { FadeOut, LinearTransition, ReduceMotion } from 'react-native-reanimated';
import { useStore } from 'zustand';
import { feedProfileToProfileCard } from '../discovery/buildProfileCard';
import { photoGradientOf } from '../discovery/photoGradients';
import type { ProfileCard } from '../discovery/profileCard';
import type { DailyIntroduction } from '../services/api/dailyApi';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { Button } from '../ui/Button';
import { haptic } from '../ui/haptic';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { TesseraPhotoBlock } from '../ui/TesseraPhotoBlock';
import { Text } from '../ui/Text';
import { TextInput } from '../ui/TextInput';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, INPUT_CURSOR, INPUT_SELECTION, radius, space, type } from '../ui/tokens';
import { useReducedMotion } from '../ui/useReducedMotion';
import { useClearHeight } from '../ui/useRoom';
import { closeIntroduction, reachOut } from './dailyDay';
import { keepMessages, typeMessage } from './dailyMessages';
import type { DailyDay } from './dailyState';
import { formatTimeLeft, introductionFacts } from './dailyTexts';

const USUAL_SCORE = 70;
const USUAL_REASON = 'Compatible goals and profile signals';
const MOST_REASONS = 3;
const MOST_LETTERS = 500;
const NARROW_WIDTH = 360;
/** The header, the tab bar, and the first words below the photo: they show that the card goes on. */
const ROOM_AROUND_PHOTO = 190;
/** In a split screen the face counts for more. */
const LEAST_PHOTO_HEIGHT = 240;

interface DailyIntroCardProps {
  day: DailyDay;
  introduction: DailyIntroduction;
  now: number;
  heightUnit: 'm' | 'ft';
  /** Has to give the answer, which takes the card away. */
  onAnswer: (card: View | null, answer: () => void) => void;
  onOpenProfile: (card: ProfileCard) => void;
}

/** Somebody whom the member may want to meet, with what there is to say to it. */
export function DailyIntroCard({ day, introduction, now, heightUnit, onAnswer, onOpenProfile }: DailyIntroCardProps) {
  const { colors } = useAppTheme();
  const reducedMotion = useReducedMotion();
  const isNarrow = useWindowDimensions().width < NARROW_WIDTH;
  const clearHeight = useClearHeight();
  const place = useRef<View>(null);
  const { profile } = introduction;
  const card = feedProfileToProfileCard(profile);
  const [asset] = card.photoAssets;
  const facts = introductionFacts(profile, heightUnit);
  return (
    <Animated.View
      exiting={FadeOut.duration(180).reduceMotion(ReduceMotion.Never)}
      layout={reducedMotion ? undefined : LinearTransition.duration(220)}
      ref={place}
      role="group"
      aria-label={card.name}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}
    >
      <PressableScale
        accessibilityRole="button"
        accessibilityHint="Opens the full profile"
        pressScale={0.99}
        onPress={() => onOpenProfile(card)}
      >
        <TesseraPhotoBlock
          uri={card.photos[0]}
          gradientColors={photoGradientOf(card.id)}
          isHero
          mostHeight={Math.max(LEAST_PHOTO_HEIGHT, clearHeight - ROOM_AROUND_PHOTO)}
          name={card.name}
          verified={card.verified}
          photoWidth={asset?.width}
          photoHeight={asset?.height}
          focusX={asset?.focusX}
          focusY={asset?.focusY}
          suppressTerminalMissingUrl
        />
        <View style={styles.words}>
          <View style={styles.line}>
            <View style={styles.facts}>
              <Text numberOfLines={1} style={[type.subheading, { color: colors.text }]}>
                {facts || card.intent}
              </Text>
              {facts && card.intent && (
                <Text numberOfLines={1} style={[type.body, { color: colors.textMuted }]}>
                  {card.intent}
                </Text>
              )}
            </View>
            <Icon name="chevron-forward" size={20} color={colors.textMuted} />
          </View>
          <Reasons introduction={introduction} />
          {card.bio && (
            <Text numberOfLines={3} style={[type.body, { color: colors.textSoft }]}>
              {card.bio}
            </Text>
          )}
          <View style={styles.time}>
            <Icon name="time-outline" size={16} color={colors.warning} />
            <Text style={[type.label, { color: colors.textSoft }]}>{formatTimeLeft(introduction.expires_at, now)}</Text>
          </View>
        </View>
      </PressableScale>
      <View style={styles.answer}>
        <MessageField day={day} introductionId={introduction.id} name={card.name} />
        <View style={styles.buttons}>
          <Button
            label="Not for me"
            icon="close"
            variant="secondary"
            compact
            style={[styles.button, isNarrow && styles.tightButton]}
            onPress={() => {
              onAnswer(place.current, () => void closeIntroduction(day, introduction));
            }}
          />
          <Button
            label="Reach out"
            icon="chatbubble-outline"
            compact
            style={[styles.button, isNarrow && styles.tightButton]}
            onPress={() => {
              haptic.tap();
              onAnswer(place.current, () => void reachOut(day, introduction));
            }}
          />
        </View>
      </View>
    </Animated.View>
  );
}

function Reasons({ introduction }: { introduction: DailyIntroduction }) {
  const { colors } = useAppTheme();
  const { compatibility_score, compatibility_reasons } = introduction;
  const reasons = compatibility_reasons.length > 0 ? compatibility_reasons.slice(0, MOST_REASONS) : [USUAL_REASON];
  return (
    <View style={styles.reasons}>
      <View style={styles.line}>
        <View style={[styles.score, { backgroundColor: colors.accent }]}>
          <Text style={[type.labelStrong, { color: colors.onAccent }]}>{`${compatibility_score ?? USUAL_SCORE}%`}</Text>
        </View>
        <Text style={[type.labelStrong, { color: colors.text }]}>Why this intro</Text>
      </View>
      <View style={styles.pills}>
        {reasons.map((reason) => (
          <View key={reason} style={[styles.pill, { backgroundColor: colors.surfaceAccent }]}>
            <Text style={[type.label, { color: colors.textSoft }]}>{decodeHtmlEntities(reason)}</Text>
          </View>
        ))}
      </View>
    </View>
  );
}

function MessageField({ day, introductionId, name }: { day: DailyDay; introductionId: number; name: string }) {
  const { colors } = useAppTheme();
  const message = useStore(day.messages, (messages) => messages[introductionId] ?? '');
  return (
    <TextInput
      multiline
      maxLength={MOST_LETTERS}
      value={message}
      onChangeText={(text) => typeMessage(day, introductionId, text)}
      onBlur={() => void keepMessages(day)}
      placeholder="Add a message (optional)"
      placeholderTextColor={colors.textMuted}
      aria-label={`Message to ${name}`}
      cursorColor={INPUT_CURSOR}
      selectionColor={INPUT_SELECTION}
      style={[styles.field, { color: colors.text, backgroundColor: colors.surfaceMuted }]}
    />
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: radius.hero, overflow: 'hidden' },
  words: { gap: space.lg, padding: space.lg },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  facts: { flex: 1 },
  reasons: { gap: space.sm },
  score: { paddingHorizontal: 10, paddingVertical: space.xs, borderRadius: radius.pill },
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  pill: { maxWidth: '100%', paddingHorizontal: space.md, paddingVertical: 6, borderRadius: radius.pill },
  time: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  answer: { gap: space.md, paddingHorizontal: space.lg, paddingBottom: space.lg },
  field: {
    ...type.body,
    minHeight: control.heightCompact,
    maxHeight: 132,
    paddingHorizontal: space.lg,
    paddingVertical: 11,
    borderRadius: radius.row,
  },
  buttons: { flexDirection: 'row', gap: space.sm },
  button: { flex: 1, paddingHorizontal: space.md },
  // Each label just fits beside its icon.
  tightButton: { paddingHorizontal: space.xs },
});

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { IncomingDailyRequest } from '../services/api/dailyApi';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { getIncomingDailyRequestExpiryStatus } from '../services/incomingRequestExpiry';
import { Avatar } from '../ui/Avatar';
import { BottomSheet } from '../ui/BottomSheet';
import { Button } from '../ui/Button';
import { haptic } from '../ui/haptic';
import { Icon } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { InlineVerifiedBadge } from '../ui/InlineVerifiedBadge';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { requestFactsWithCity, requestMessage, requestName, requestPhoto } from './dailyRequestTexts';

interface DailyRequestReviewProps {
  isOpen: boolean;
  /** Null once the list has lost it: an open card stays, or a tap on it would land on what lies below. */
  request: IncomingDailyRequest | null;
  now: number;
  isBusy: boolean;
  onClose: () => void;
  onAccept: (request: IncomingDailyRequest) => void;
  onReject: (request: IncomingDailyRequest) => void;
}

/** Who reached out, with what they wrote, and the two answers. */
export function DailyRequestReview({ isOpen, request, onClose, ...rest }: DailyRequestReviewProps) {
  const [shown, setShown] = useState(request);
  if (request && request !== shown) setShown(request);
  return (
    <BottomSheet visible={isOpen} onClose={onClose}>
      {shown && <Review request={shown} onClose={onClose} {...rest} />}
    </BottomSheet>
  );
}

type ReviewProps = Omit<DailyRequestReviewProps, 'isOpen' | 'request'> & { request: IncomingDailyRequest };

function Review({ request, now, isBusy, onClose, onAccept, onReject }: ReviewProps) {
  const { colors } = useAppTheme();
  const { label, urgent } = getIncomingDailyRequestExpiryStatus(request, now);
  const urgency = urgent ? colors.danger : colors.accent;
  const facts = requestFactsWithCity(request);
  const bio = decodeHtmlEntities(request.profile.bio);
  return (
    <>
      <View style={styles.person}>
        <Avatar uri={requestPhoto(request)} size={72} />
        <View style={styles.words}>
          <View style={styles.line}>
            <Text role="heading" numberOfLines={2} style={[styles.name, { color: colors.text }]}>
              {requestName(request)}
            </Text>
            {request.profile.is_verified && <InlineVerifiedBadge compact />}
          </View>
          {facts !== '' && <Text style={[type.label, { color: colors.textMuted }]}>{facts}</Text>}
        </View>
        <IconButton
          name="close"
          accessibilityLabel="Close"
          variant="plain"
          disabled={isBusy}
          onPress={onClose}
          style={styles.close}
        />
      </View>
      <View style={[styles.message, { backgroundColor: colors.surfaceAccent }]}>
        <Text style={[type.eyebrow, { color: colors.info }]}>Daily intro message</Text>
        <Text style={[type.body, { color: colors.text }]}>{requestMessage(request)}</Text>
      </View>
      {label && (
        <View style={styles.line}>
          <Icon name={urgent ? 'timer-outline' : 'time-outline'} size={16} color={urgency} />
          <Text style={[type.label, { color: urgency }]}>{label}</Text>
        </View>
      )}
      {bio !== '' && (
        <Text numberOfLines={4} style={[type.body, { color: colors.textSoft }]}>
          {bio}
        </Text>
      )}
      <View style={styles.answers}>
        <Button
          label="Not interested"
          icon="close"
          variant="secondary"
          disabled={isBusy}
          style={styles.answer}
          onPress={() => onReject(request)}
        />
        <Button
          label="Interested"
          icon="heart"
          loading={isBusy}
          style={styles.answer}
          onPress={() => {
            haptic.tap();
            onAccept(request);
          }}
        />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  person: { flexDirection: 'row', alignItems: 'center', gap: space.lg },
  words: { flex: 1, gap: 2 },
  close: { alignSelf: 'flex-start', marginTop: -space.md, marginHorizontal: -space.md },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  name: { ...type.name, fontSize: 26, lineHeight: 32, flexShrink: 1, minWidth: 0 },
  message: { gap: space.xs, padding: space.lg, borderRadius: radius.row },
  answers: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm, marginTop: space.xs },
  // On a narrow phone, one above the other.
  answer: { flexGrow: 1, flexBasis: 150, paddingHorizontal: space.xs },
});

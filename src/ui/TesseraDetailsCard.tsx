import { Fragment, useState } from 'react';
import { StyleSheet, type TextStyle, useWindowDimensions, View } from 'react-native';
import { ScrollView } from 'react-native-gesture-handler';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { FONT } from './fonts';
import { Icon, type IconName } from './Icon';
import { ProfileCardBox } from './ProfileCardBox';
import { PROFILE_SIDE_GUTTER } from './profilePhotoFrame';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space } from './tokens';

export interface ProfileDetailItem {
  icon: IconName;
  label: string;
  /** What the icon says to the eye: without it, "Sometimes" could be anything. */
  topic?: string;
}

interface TesseraDetailsCardProps {
  rows: readonly ProfileDetailItem[];
  topPills?: readonly ProfileDetailItem[];
}

export function TesseraDetailsCard({ rows, topPills = [] }: TesseraDetailsCardProps) {
  const { colors } = useAppTheme();
  const { width } = useWindowDimensions();
  const [isLong, setIsLong] = useState(true);
  if (rows.length === 0 && topPills.length === 0) return null;
  return (
    <ProfileCardBox style={styles.card}>
      {topPills.length > 0 && (
        <ScrollView
          // On a card that can be thrown, a finger on a long row moves the row, one on a short row the card.
          horizontal
          scrollEnabled={isLong}
          onContentSizeChange={(length) => setIsLong(length > width - 2 * PROFILE_SIDE_GUTTER)}
          showsHorizontalScrollIndicator={false}
          style={[styles.strip, { borderBottomColor: colors.border }]}
          contentContainerStyle={styles.pills}
        >
          {topPills.map(({ icon, label, topic }, index) => (
            <Fragment key={`${icon} ${label}`}>
              {index > 0 && <View style={[styles.pillDivider, { backgroundColor: colors.border }]} />}
              <View style={styles.pill}>
                <Icon name={icon} size={16} color={colors.accentMuted} />
                <Fact label={label} topic={topic} style={styles.pillLabel} />
              </View>
            </Fragment>
          ))}
        </ScrollView>
      )}
      {rows.map(({ icon, label, topic }, index) => (
        <Fragment key={`${icon} ${label}`}>
          {index > 0 && <View style={[styles.rowDivider, { backgroundColor: colors.border }]} />}
          <View style={styles.row}>
            <Icon name={icon} size={20} color={colors.accentMuted} />
            <Fact label={label} topic={topic} style={styles.rowLabel} />
          </View>
        </Fragment>
      ))}
    </ProfileCardBox>
  );
}

function Fact({ label, topic, style }: Omit<ProfileDetailItem, 'icon'> & { style: TextStyle }) {
  const { colors } = useAppTheme();
  const text = decodeHtmlEntities(label);
  return (
    <Text aria-label={topic && `${topic}: ${text}`} style={[style, { color: colors.text }]}>
      {text}
    </Text>
  );
}

const styles = StyleSheet.create({
  card: { overflow: 'hidden', paddingHorizontal: 0, paddingTop: 0, paddingBottom: 0 },
  strip: { flexGrow: 0, borderBottomWidth: 1 },
  pills: { flexDirection: 'row', alignItems: 'center', paddingVertical: 14, paddingHorizontal: space.lg },
  pill: { flexDirection: 'row', alignItems: 'center', gap: 5, paddingHorizontal: 10 },
  pillLabel: { fontFamily: FONT.medium, fontSize: 14, lineHeight: 19 },
  pillDivider: { width: 1, height: 18 },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.md, paddingVertical: 15, paddingHorizontal: space.xl },
  rowLabel: { flex: 1, fontFamily: FONT.medium, fontSize: 15, lineHeight: 21 },
  rowDivider: { height: 1, marginLeft: 52, marginRight: space.xl },
});

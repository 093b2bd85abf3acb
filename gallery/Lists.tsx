/*
 * Sets out rows, photo tiles, badges, faces and loading placeholders, each in its ordinary form
 * and near its limits. Everything is fixed: there is no state and the handlers are empty, so the
 * shelf looks the same on every visit apart from the theme. The theme's colours are used only for
 * the texts that the shelf draws itself.
 */
import { StyleSheet, View } from 'react-native';
import { Avatar } from '../src/ui/Avatar';
import { CountBadge } from '../src/ui/CountBadge';
import { InlineVerifiedBadge } from '../src/ui/InlineVerifiedBadge';
import { PhotoTile } from '../src/ui/PhotoTile';
import { Row } from '../src/ui/Row';
import { RowGroup } from '../src/ui/RowGroup';
import { Skeleton } from '../src/ui/Skeleton';
import { Text } from '../src/ui/Text';
import { useAppTheme } from '../src/ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../src/ui/tokens';
import { portrait } from './portraits';
import { Section, Shelf } from './Section';

/**
 * The samples are chosen for their extremes: a title too long for one line, a bio of 144
 * characters (16 repeated nine times), a face without a photo, and a count of three digits beside
 * one of a single digit.
 */
export function Lists() {
  // The text styles in `type` are combined with a colour from here at each use, so these texts
  // follow the light or dark theme.
  const { colors } = useAppTheme();
  // The photo tiles differ only in `upload`, which is also their key, and the first of them is the
  // main photo. The loading rows use their width as key, so 140, 92 and 118 must stay different;
  // unequal widths also make them look like names. Each of their placeholders has a radius of half
  // its height: 56 with 28 makes a circle, 14 with 7 a bar with round ends.
  return (
    <Shelf>
      <Section title="Rows">
        <Row icon="options" title="Match preferences" subtitle="Age, distance, height" onPress={() => {}} />
        <Row icon="notifications" title="Notifications" onPress={() => {}} />
        <Row
          icon="shield-checkmark"
          title="A title so long that it can't stand on one line of any phone"
          subtitle="And a subtitle that goes on and on, and on, and on, and on"
          onPress={() => {}}
        />
        <Row
          icon="mail"
          title="Email"
          subtitle="tendai@livoza.example"
          right={<Text style={[type.label, { color: colors.success }]}>Verified</Text>}
        />
        <Row icon="trash" title="Delete account" subtitle="This can't be undone" tone="danger" onPress={() => {}} />
      </Section>
      <Section title="Rows that belong together">
        <RowGroup
          rows={[
            { icon: 'eye', title: 'Preview Profile', onPress: () => {} },
            { icon: 'calendar-outline', title: 'Birthday', subtitle: 'Aug 19, 1995' },
            { icon: 'document-text-outline', title: 'Bio', subtitle: 'Tea and trains. '.repeat(9), onPress: () => {} },
          ]}
        />
      </Section>
      <Section title="Own photos" inline>
        {([null, 40, 'failed'] as const).map((upload, index) => (
          <PhotoTile
            key={upload}
            uri={portrait('tinashe-1')}
            size={{ width: 96, height: 120 }}
            label="Photo options"
            isMain={index === 0}
            upload={upload}
            onPress={() => {}}
          />
        ))}
      </Section>
      <Section title="Verified" inline>
        <InlineVerifiedBadge />
        <InlineVerifiedBadge showLabel />
        <InlineVerifiedBadge compact />
        <View style={styles.name}>
          <Text style={[type.subheading, { color: colors.text }]}>Rutendo, 24</Text>
          <InlineVerifiedBadge compact />
        </View>
      </Section>
      <Section title="Faces and counts" inline>
        <Avatar uri={portrait('rudo-1')} size={56} />
        <Avatar uri={null} size={56} />
        <CountBadge count={3} />
        <CountBadge count={140} />
      </Section>
      <Section title="A list that loads">
        {[140, 92, 118].map((width) => (
          <View key={width} style={styles.conversation}>
            <Skeleton width={56} height={56} radius={28} />
            <View style={styles.lines}>
              <Skeleton width={width} height={14} radius={7} />
              <Skeleton height={12} radius={6} />
            </View>
          </View>
        ))}
      </Section>
      <Section title="A profile that loads">
        <Skeleton height={320} radius={radius.hero} style={styles.wide} />
        <Skeleton height={96} radius={radius.card} style={styles.wide} />
      </Section>
    </Shelf>
  );
}

/**
 * `wide` draws the profile's placeholders out past the side padding: where that padding is GUTTER,
 * a margin of 6 - GUTTER leaves 6 pixels at each side. The automatic width is needed for this,
 * since a fixed one would keep its size and only shift. `lines` takes the width that the round
 * placeholder leaves, so its bars have room to fill.
 */
const styles = StyleSheet.create({
  name: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  conversation: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  lines: { flex: 1, gap: space.sm },
  wide: { width: 'auto', marginHorizontal: 6 - GUTTER },
});

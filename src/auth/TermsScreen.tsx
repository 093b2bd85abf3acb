/*
 * Renders the legal documents in one scroll, followed by a card of links that are handed to
 * openUrl. TermsScreen walks LEGAL_DOCUMENTS, Document draws one of them with its sections, and
 * Section draws a heading, an optional paragraph and bullets. The words come from legalText, where
 * titles, headings and point texts must stay distinct among their siblings, since they serve as
 * React keys.
 */
import { Fragment } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { LEGAL_ORIGIN, SUPPORT_EMAIL } from '../config';
import { openUrl } from '../device/links';
import { Icon, type IconName } from '../ui/Icon';
import { Pressable } from '../ui/Pressable';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, GUTTER, radius, space, type } from '../ui/tokens';
import { useGoBack } from '../ui/wayBack';
import { LEGAL_DOCUMENTS, type LegalDocument, type LegalSection } from './legalText';

/**
 * The url is also the React key of its row, so two rows must not share one. LEGAL_ORIGIN has to
 * come without a trailing slash, because the paths added to it begin with one.
 */
const LINKS: readonly { icon: IconName; label: string; url: string }[] = [
  { icon: 'document-text-outline', label: 'Open full Terms of Service', url: `${LEGAL_ORIGIN}/terms/` },
  { icon: 'shield-checkmark-outline', label: 'Open full Privacy Policy', url: `${LEGAL_ORIGIN}/privacy/` },
  { icon: 'trash-outline', label: 'Open account deletion instructions', url: `${LEGAL_ORIGIN}/delete-account/` },
  { icon: 'mail-outline', label: `Contact ${SUPPORT_EMAIL}`, url: `mailto:${SUPPORT_EMAIL}` },
];

/**
 * A divider is drawn before each document but the first, and a border above each link but the
 * first, so no list opens with a stray line. A rejection from openUrl is caught and dropped, so a
 * link that fails to open causes no unhandled rejection and no message from this screen.
 */
export function TermsScreen() {
  const { colors } = useAppTheme();
  const goBack = useGoBack();
  return (
    <SafeAreaView style={[styles.screen, { backgroundColor: colors.background }]}>
      <ScreenHeader title="Terms & Privacy" onBack={goBack} />
      <ScrollView contentContainerStyle={styles.content}>
        {LEGAL_DOCUMENTS.map((document, index) => (
          <Fragment key={document.title}>
            {index > 0 && <View style={[styles.divider, { backgroundColor: colors.border }]} />}
            <Document document={document} />
          </Fragment>
        ))}
        <View style={[styles.links, { backgroundColor: colors.surface, borderColor: colors.border }]}>
          {LINKS.map(({ icon, label, url }, index) => (
            <Pressable
              key={url}
              role="link"
              onPress={() => void openUrl(url).catch(() => {})}
              style={({ pressed }) => [
                styles.link,
                index > 0 && { borderTopWidth: 1, borderTopColor: colors.border },
                pressed && { backgroundColor: colors.surfaceAccent },
              ]}
            >
              <Icon name={icon} size={20} color={colors.accent} />
              <Text style={[styles.linkLabel, { color: colors.text }]}>{label}</Text>
              <Icon name="open-outline" size={18} color={colors.textMuted} />
            </Pressable>
          ))}
        </View>
      </ScrollView>
    </SafeAreaView>
  );
}

/**
 * Section numbers come from the position and aren't part of the text: with isNumbered the third
 * section gets "3. ", otherwise an empty string. Inserting a section therefore renumbers those
 * after it, and any wording that refers to a section by number has to follow.
 */
function Document({ document: { title, updated, isNumbered, sections } }: { document: LegalDocument }) {
  const { colors } = useAppTheme();
  return (
    <View>
      <Text role="heading" style={[type.title, { color: colors.text }]}>
        {title}
      </Text>
      <Text style={[type.label, { color: colors.textMuted }]}>{updated}</Text>
      {sections.map((section, index) => (
        <Section key={section.heading} section={section} number={isNumbered ? `${index + 1}. ` : ''} />
      ))}
    </View>
  );
}

/**
 * Without points the list falls back to empty and no bullets are drawn; without a body the
 * paragraph is skipped. A lead is nested inside the bullet's own Text, so it flows and wraps with
 * the words after it, and the template supplies the space between the two.
 */
function Section({ section: { heading, body, points = [] }, number }: { section: LegalSection; number: string }) {
  const { colors } = useAppTheme();
  const bodyStyle = [styles.body, { color: colors.textSoft }];
  return (
    <View style={styles.section}>
      <Text role="heading" style={[type.subheading, { color: colors.text }]}>
        {number}
        {heading}
      </Text>
      {body && <Text style={bodyStyle}>{body}</Text>}
      {points.map(({ lead, text }) => (
        <Text key={text} style={bodyStyle}>
          {'• '}
          {lead && <Text style={[styles.lead, { color: colors.text }]}>{`${lead} `}</Text>}
          {text}
        </Text>
      ))}
    </View>
  );
}

/**
 * The hidden overflow clips a pressed row's background to the rounded corners of the links card.
 * The body and lead styles share one line height because a lead stands in the same line as body
 * text.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { padding: GUTTER, paddingTop: space.sm, paddingBottom: space.xxxl * 2 },
  section: { gap: space.sm, marginTop: space.xxl },
  body: { ...type.body, lineHeight: 24 },
  lead: { ...type.bodyStrong, lineHeight: 24 },
  divider: { height: 1, marginVertical: space.xxxl },
  links: { marginTop: space.xxxl, borderWidth: 1, borderRadius: radius.card, overflow: 'hidden' },
  link: { flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: control.height, padding: space.lg },
  linkLabel: { ...type.body, flex: 1 },
});

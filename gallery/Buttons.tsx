/*
 * Lays out the buttons in their variants, sizes and states, with labels from one word to a whole
 * sentence. Only the Save button changes anything, through the one state kept here; the other
 * handlers are empty.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button, type ButtonVariant } from '../src/ui/Button';
import { IconButton, type IconButtonVariant } from '../src/ui/IconButton';
import { MessageField } from '../src/ui/MessageField';
import { SendButton } from '../src/ui/SendButton';
import { Section, Shelf } from './Section';

/**
 * The type refuses a name that isn't a variant, but it doesn't notice one that is absent: a new
 * variant has to be added here by hand to be seen. The same goes for the list below.
 */
const VARIANTS: readonly ButtonVariant[] = ['primary', 'secondary', 'ghost', 'danger', 'gold'];
const ICON_VARIANTS: readonly IconButtonVariant[] = ['surface', 'accent', 'overlay', 'plain'];

export function Buttons() {
  const [saving, setSaving] = useState(false);
  // Saves nothing: a press turns `loading` on, and a timer turns it off after 1.5 seconds, so the
  // change into the busy state and back can both be seen.
  const save = () => {
    setSaving(true);
    setTimeout(() => setSaving(false), 1500);
  };
  // VARIANTS is drawn twice, at full size and compact, so that each variant can be compared with
  // itself. Its name serves as label and as key, and must therefore occur only once in the list.
  // Round buttons have no visible label, so there the variant's name goes into the accessibility
  // label. The two busy buttons after Save have a fixed `loading` and stay that way, which keeps
  // the busy look of their variants in view without a press.
  return (
    <Shelf>
      <Section title="Variants">
        {VARIANTS.map((variant) => (
          <Button key={variant} label={variant} variant={variant} onPress={() => {}} />
        ))}
      </Section>
      <Section title="With an icon">
        <Button label="Buy a ticket" icon="ticket" onPress={() => {}} />
        <Button label="Invite friends" icon="share-social" variant="secondary" onPress={() => {}} />
      </Section>
      <Section title="Busy: press the first">
        <Button label="Save" loading={saving} onPress={save} />
        <Button label="Delete" variant="danger" loading />
        <Button label="Later" variant="secondary" loading />
      </Section>
      <Section title="Disabled">
        <Button label="Continue" disabled />
        <Button label="Not now" variant="ghost" disabled />
      </Section>
      <Section title="Compact" inline>
        {VARIANTS.map((variant) => (
          <Button key={variant} compact label={variant} variant={variant} onPress={() => {}} />
        ))}
      </Section>
      <Section title="A label that is too long">
        <Button label="Continue to the payment page of your mobile-money provider" icon="phone-portrait" />
      </Section>
      <Section title="Side by side">
        <View style={styles.pair}>
          <Button label="Cancel" variant="secondary" style={styles.half} onPress={() => {}} />
          <Button label="Send" icon="send" style={styles.half} onPress={() => {}} />
        </View>
      </Section>
      <Section title="Beside a message" inline>
        <MessageField label="Message" placeholder="Write a message..." />
        <SendButton accessibilityLabel="Send this message" disabled={false} onPress={() => {}} />
      </Section>
      <Section title="Round" inline>
        {ICON_VARIANTS.map((variant) => (
          <IconButton key={variant} name="heart" accessibilityLabel={variant} variant={variant} onPress={() => {}} />
        ))}
        <SendButton accessibilityLabel="Send" disabled={false} onPress={() => {}} />
        <SendButton accessibilityLabel="Sending" disabled={false} isSending onPress={() => {}} />
        <IconButton name="heart" accessibilityLabel="Disabled" disabled />
        <IconButton name="options" accessibilityLabel="Small" size={32} iconSize={16} onPress={() => {}} />
        <IconButton
          name="heart"
          accessibilityLabel="Large"
          variant="accent"
          size={60}
          iconSize={28}
          onPress={() => {}}
        />
      </Section>
    </Shelf>
  );
}

/**
 * Both halves grow equally from nothing, so they get the same width whatever their labels say: a
 * row of 342 pixels, less the gap of 12, gives 165 to each.
 */
const styles = StyleSheet.create({ pair: { flexDirection: 'row', gap: 12 }, half: { flex: 1 } });

import { useState } from 'react';
import { KeyboardProvider } from 'react-native-keyboard-controller';
import { PromptSheet } from '../src/prompts/PromptSheet';
import { ActionSheet } from '../src/ui/ActionSheet';
import { Avatar } from '../src/ui/Avatar';
import { BottomSheet } from '../src/ui/BottomSheet';
import { Button } from '../src/ui/Button';
import { Card } from '../src/ui/Card';
import { ConversationBar, ConversationTitle } from '../src/ui/ConversationBar';
import { DateTimeSheet } from '../src/ui/DateTimeSheet';
import { EmptyState } from '../src/ui/EmptyState';
import { IconButton } from '../src/ui/IconButton';
import { NoticeCard } from '../src/ui/NoticeCard';
import { Row } from '../src/ui/Row';
import { ScreenHeader } from '../src/ui/ScreenHeader';
import { SheetOption } from '../src/ui/SheetOption';
import { TabHeader } from '../src/ui/TabHeader';
import { Text } from '../src/ui/Text';
import { TextField } from '../src/ui/TextField';
import { useAppTheme } from '../src/ui/ThemeProvider';
import { type } from '../src/ui/tokens';
import { Section, Shelf } from './Section';

const LONG_NAME = 'Tinashe-Munyaradzi Chikwanda';

const SHEETS = ['Short', 'Long', 'Without a title', 'Actions', 'Prompt', 'Day', 'Time'] as const;

/** The address can name the `sheet` that is open at first. */
export function Sheets() {
  const { colors } = useAppTheme();
  const [open, setOpen] = useState(() => new URLSearchParams(location.search).get('sheet'));
  const [note, setNote] = useState('');
  const close = () => setOpen(null);
  const words = <Text style={[type.body, { color: colors.textSoft }]}>Tell a friend where you will be.</Text>;
  return (
    <KeyboardProvider>
      <Shelf>
        <Section title="Header of a screen">
          <ScreenHeader title="Your date" onBack={() => {}} />
          <ScreenHeader title="A date with Tinashe-Munyaradzi Chikwanda on Saturday" onBack={() => {}} />
          <TabHeader title="Likes" note="Since Monday">
            <IconButton name="options-outline" accessibilityLabel="Choose" />
          </TabHeader>
          <ConversationBar onBack={() => {}}>
            <Avatar uri={null} name={LONG_NAME} size={40} />
            <ConversationTitle>{LONG_NAME}</ConversationTitle>
          </ConversationBar>
        </Section>
        <Section title="Card">
          <Card>
            <Text style={[type.subheading, { color: colors.text }]}>Before you go</Text>
            {words}
          </Card>
          <NoticeCard
            title="Your photos need a look"
            text="One of them can't be shown."
            action={{ label: 'See which' }}
            dismiss={{ label: 'Later' }}
          />
        </Section>
        <Section title="Nothing there">
          <EmptyState
            icon="heart-outline"
            title="No likes yet"
            text="People who like you show up here."
            action={{ label: 'Look around' }}
          />
        </Section>
        <Section title="Sheets">
          {SHEETS.map((name) => (
            <Button key={name} label={name} variant="secondary" onPress={() => setOpen(name)} />
          ))}
        </Section>
        <BottomSheet visible={open === 'Short'} title="More" onClose={close}>
          <SheetOption icon="trash-outline" label="Delete" tone="danger" onPress={close} />
          {words}
          <TextField label="Your number" value={note} onChangeText={setNote} />
          <Button label="Share my number" onPress={close} />
          <Button label="Not now" variant="ghost" onPress={close} />
        </BottomSheet>
        <BottomSheet
          visible={open === 'Long'}
          title="Who comes along to the braai on Saturday afternoon?"
          onClose={close}
        >
          {Array.from({ length: 20 }, (_, index) => `Friend ${index + 1}`).map((name) => (
            <Row key={name} icon="person" title={name} onPress={close} />
          ))}
        </BottomSheet>
        <BottomSheet visible={open === 'Without a title'} closeLabel="Later" onClose={close}>
          {words}
          <Button label="Later" variant="ghost" onPress={close} />
        </BottomSheet>
        <ActionSheet
          visible={open === 'Actions'}
          title="What would you like to do?"
          actions={[
            { label: 'Block Tinashe-Munyaradzi', icon: 'ban', onPress: close },
            { label: 'Report Tinashe-Munyaradzi', icon: 'flag', onPress: close },
          ]}
          onClose={close}
        />
        {(open === 'Day' || open === 'Time') && (
          <DateTimeSheet
            title="Starts"
            mode={open === 'Day' ? 'date' : 'time'}
            value={new Date(Date.now() + 86_400_000)}
            days={60}
            onPick={close}
            onClose={close}
          />
        )}
        <PromptSheet
          visible={open === 'Prompt'}
          icon="musical-notes"
          title="Add a song to your profile"
          body="One minute of music says more than a list of favourites."
          action={{ label: 'Add a song', onPress: close }}
          closeLabel="Maybe later"
          onClose={close}
        />
      </Shelf>
    </KeyboardProvider>
  );
}

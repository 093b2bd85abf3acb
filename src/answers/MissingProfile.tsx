import { EmptyState } from '../ui/EmptyState';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { type } from '../ui/tokens';

const MOST_NAMED = 4;

/** Why a screen can't show people yet; `purpose` ends the first sentence. */
function buildMissingProfileBody(missing: readonly string[], purpose: string): string {
  const start = `Profile info not complete. Please go to Profile and update it before ${purpose}.`;
  if (missing.length === 0) return `${start} Some required profile info is missing.`;
  const more = missing.length > MOST_NAMED ? `, +${missing.length - MOST_NAMED} more` : '';
  return `${start} Missing: ${missing.slice(0, MOST_NAMED).join(', ')}${more}.`;
}

const MOST_REQUIRED = 5;

interface MissingProfileProps {
  /** The names of what is missing. */
  missing: readonly string[];
  /** What it is needed for: "Daily can show matches". */
  purpose: string;
  onOpenProfile: () => void;
}

/** What a member with an incomplete profile sees in place of people. */
export function MissingProfile({ missing, purpose, onOpenProfile }: MissingProfileProps) {
  const { colors } = useAppTheme();
  return (
    <EmptyState
      icon="person-outline"
      title="Profile info not complete"
      text={buildMissingProfileBody(missing, purpose)}
      action={{ label: 'Open profile', icon: 'person-outline', onPress: onOpenProfile }}
    >
      {missing.slice(0, MOST_REQUIRED).map((item) => (
        <Text key={item} style={[type.labelStrong, { color: colors.text }]}>{`Required: ${item}`}</Text>
      ))}
    </EmptyState>
  );
}

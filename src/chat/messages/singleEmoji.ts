const MAX_LENGTH = 16;

const ONE_EMOJI = String.raw`(?:\p{Emoji_Presentation}|\p{Emoji}\uFE0F)`;
const JOINER = String.raw`[\u200D\uFE0F\p{Emoji_Modifier}]`;

const pattern = build();

/** Null on a phone whose engine doesn't know emojis: there, all texts are plain ones. */
function build(): RegExp | null {
  try {
    return new RegExp(`^${ONE_EMOJI}(?:${JOINER}(?:${ONE_EMOJI})?)*$`, 'u');
  } catch {
    return null;
  }
}

function countCharacters(text: string): number {
  try {
    return [...new Intl.Segmenter(undefined, { granularity: 'grapheme' }).segment(text)].length;
  } catch {
    return 1;
  }
}

/** Such a text is drawn large and without a bubble. */
export function isSingleEmoji(text: string): boolean {
  const trimmed = text.trim();
  if (!trimmed || trimmed.length > MAX_LENGTH) return false;
  return (pattern?.test(trimmed) ?? false) && countCharacters(trimmed) === 1;
}

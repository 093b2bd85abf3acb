import type { AppTheme } from '../../ui/themes';

/** The chat's own colours; buttons, inputs and warnings take those of the app. */
interface ChatTheme {
  bubbleOut: string;
  textOut: string;
  metaOut: string;
  quoteOut: string;
  quoteTextOut: string;
  quoteNameOut: string;
  bubbleIn: string;
  textIn: string;
  metaIn: string;
  quoteIn: string;
  quoteTextIn: string;
  /** Times and marks that stand on the screen itself. */
  meta: string;
  /** The mark of a message that was read, on an own bubble and on the screen itself. */
  readOut: string;
  read: string;
}

const own = {
  bubbleOut: '#3D2B3D',
  textOut: '#F8F6F8',
  metaOut: 'rgba(248,246,248,0.66)',
  quoteOut: 'rgba(255,255,255,0.09)',
  quoteTextOut: 'rgba(248,246,248,0.78)',
  quoteNameOut: '#D4AF37',
  readOut: '#D8B4FE',
};

const dark: ChatTheme = {
  ...own,
  bubbleIn: '#1C1628',
  textIn: '#F8F6F8',
  metaIn: '#9A8A9A',
  quoteIn: 'rgba(179,102,179,0.14)',
  quoteTextIn: '#C8B8C8',
  meta: '#9A8A9A',
  read: '#D8B4FE',
};

const light: ChatTheme = {
  ...own,
  bubbleIn: '#F0E8F0',
  textIn: '#1A0F1A',
  metaIn: '#6A5A6A',
  quoteIn: 'rgba(154,87,154,0.10)',
  quoteTextIn: '#4A3A4A',
  meta: '#6A5A6A',
  // The lilac of the dark bubbles can't be seen on white.
  read: '#9A579A',
};

export const getChatTheme = ({ isDark }: AppTheme): ChatTheme => (isDark ? dark : light);

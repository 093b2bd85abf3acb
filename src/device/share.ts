import { Share } from 'react-native';

/** Hands a text to an app that the member chooses. What they do with it is their own business. */
export const shareText = (message: string): void => void Share.share({ message }).catch(() => {});

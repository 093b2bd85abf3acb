export interface AlertButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface AlertRequest {
  title: string;
  message?: string;
  /** None gives a single "OK". */
  buttons?: readonly AlertButton[];
  /** Lets a tap outside or the back button close it. */
  cancelable?: boolean;
  onDismiss?: () => void;
  /** When the member did what has failed. If they have read the same since then, it tells them nothing new. */
  since?: number;
}

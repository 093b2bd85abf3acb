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
}

import type { StyleProp, ViewStyle } from 'react-native';

interface GlassFillProps {
  /** The control sits on a photo. */
  onPhoto?: boolean;
  /** Holds the corner radius of the control that the glass fills. */
  style?: StyleProp<ViewStyle>;
}

/** The place of a platform's glass material. Android has none: controls bring their own background. */
export const GlassFill = (_props: GlassFillProps) => null;

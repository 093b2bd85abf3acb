import type { ComponentProps } from 'react';
import { Text as NativeText } from 'react-native';
import { fontScaling } from './fonts';

// The padding keeps some phones from cutting off the last letter.
const unstyled = { fontFamily: 'Roboto', paddingRight: 0.001 };

type TextProps = ComponentProps<typeof NativeText>;

/** What has a phone read a text out by itself: there, neither `aria-live` nor a role of the text does. */
function liveRegion({ role, 'aria-live': live }: TextProps): TextProps['accessibilityLiveRegion'] {
  if (live) return live === 'off' ? 'none' : live;
  return role === 'alert' ? 'assertive' : role === 'status' ? 'polite' : undefined;
}

export function Text({ style = unstyled, ...rest }: TextProps) {
  return <NativeText {...fontScaling()} accessibilityLiveRegion={liveRegion(rest)} style={style} {...rest} />;
}

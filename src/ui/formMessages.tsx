import { NavigationContext } from '@react-navigation/native';
import { createContext, type RefObject, use, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  type LayoutChangeEvent,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  type ScrollView,
  StyleSheet,
  View,
} from 'react-native';
import { KeyboardController, KeyboardEvents } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { scrolledContent } from './scrolledContent';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

/** What the fields and the messages of one form know of each other. */
interface Form {
  /** A field tells that the member changed it. */
  tellEdit: () => void;
  /** Has the listener hear of each change, until the returned function is called. */
  onEdit: (listener: () => void) => () => void;
  /** Scrolls until it can be seen, together with the room below it. */
  reveal: (part: View, roomBelow?: number) => void;
  /** Scrolls to the form's end, as far as the field stays in sight. */
  showEnd: (field: View) => void;
}

const FormContext = createContext<Form | null>(null);
export const FormProvider = FormContext.Provider;
export const useForm = (): Form | null => use(FormContext);

/** A message and the buttons below it stay above the keyboard. */
export const ROOM_FOR_BUTTONS = 170;

function createForm() {
  const listeners = new Set<() => void>();
  const scroll = { view: null as ScrollView | null, offset: 0, height: 0 };
  const findPlace = (part: View, tell: (top: number, height: number) => void) => {
    const content = scrolledContent(scroll.view);
    if (content) part.measureLayout(content, (_x, top, _width, height) => tell(top, height));
  };
  const form: Form = {
    tellEdit() {
      for (const listener of [...listeners]) listener();
    },
    onEdit(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    reveal(part, roomBelow = ROOM_FOR_BUTTONS) {
      findPlace(part, (top, height) => {
        const end = scroll.offset + scroll.height - KeyboardController.state().height;
        const hidden = top + height + roomBelow - end;
        const distance = hidden > 0 ? hidden : Math.min(0, top - space.xxl - scroll.offset);
        if (distance !== 0) scroll.view?.scrollTo({ y: Math.max(0, scroll.offset + distance) });
      });
    },
    showEnd(field) {
      // A form that ends sooner stops there.
      findPlace(field, (top) => scroll.view?.scrollTo({ y: top }));
    },
  };
  /** The same form to what lies outside its scrolling part, always in sight. */
  const pinnedForm: Form = { ...form, reveal: () => {} };
  const scrollProps = {
    ref: (view: ScrollView | null) => {
      scroll.view = view;
    },
    onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
      scroll.offset = nativeEvent.contentOffset.y;
    },
    onLayout: ({ nativeEvent }: LayoutChangeEvent) => {
      scroll.height = nativeEvent.layout.height;
    },
    scrollEventThrottle: 16,
  };
  return { form, pinnedForm, scrollProps };
}

/** What the frame around a form needs: the contexts of its parts, and the properties of its scroll view. */
export function useNewForm() {
  const [created] = useState(createForm);
  return created;
}

/** For the button that comes next: it would stay below the edge when the head above the form grows back. */
export function useInSightAfterTyping(isNext: boolean): RefObject<View | null> {
  const form = useForm();
  const { bottom } = useSafeAreaInsets();
  const button = useRef<View>(null);
  useEffect(() => {
    if (!isNext || !form) return;
    const reveal = () => button.current && form.reveal(button.current, bottom + space.lg);
    const keyboard = KeyboardEvents.addListener('keyboardDidHide', () => requestAnimationFrame(reveal));
    return () => keyboard.remove();
  }, [isNext, form, bottom]);
  return button;
}

interface MessageLineProps {
  /** Nothing is shown without one. */
  text?: string;
  tone?: 'danger' | 'success';
  /** The member has changed a field, or left the screen: what the message was about is past. */
  onOutdated: () => void;
}

/** What came of the last press of a button; it is scrolled into view, and read out. */
export function MessageLine({ text = '', tone = 'danger', onOutdated }: MessageLineProps) {
  const { colors } = useAppTheme();
  const form = useForm();
  const navigation = use(NavigationContext);
  const line = useRef<View>(null);
  const forget = useEffectEvent(() => onOutdated());

  useEffect(() => {
    if (!text) return;
    const reveal = () => {
      if (line.current) form?.reveal(line.current);
    };
    reveal();
    // The head above the form grows back.
    const keyboard = KeyboardEvents.addListener('keyboardDidHide', () => requestAnimationFrame(reveal));
    const stops = [
      () => keyboard.remove(),
      form?.onEdit(() => forget()),
      navigation?.addListener('blur', () => forget()),
    ];
    return () => {
      for (const stop of stops) stop?.();
    };
  }, [text, form, navigation]);

  if (!text) return null;
  return (
    <View ref={line} collapsable={false}>
      <Text role="alert" aria-live="assertive" style={[styles.message, { color: colors[tone] }]}>
        {text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({ message: { ...type.label, paddingHorizontal: space.sm, textAlign: 'center' } });

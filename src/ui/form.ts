import { createContext, type RefObject, use, useEffect, useRef, useState } from 'react';
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent, ScrollView, View } from 'react-native';
import { KeyboardController, KeyboardEvents } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { scrolledContent } from './scrolledContent';
import { space } from './tokens';

/** What the fields and the messages of one form know of each other. */
interface Form {
  /** A field tells that the member changed it. */
  tellEdit: () => void;
  /** Has the listener hear of each change, until the returned function is called. */
  onEdit: (listener: () => void) => () => void;
  /** Scrolls until it can be seen, together with as much of the room below it as fits. */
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
        const distance =
          hidden > 0 ? Math.min(hidden, top - scroll.offset) : Math.min(0, top - space.xxl - scroll.offset);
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

/** The head above a form grows back once the keyboard has gone, and pushes the form down. Gives what ends the listening. */
export function onHeadBack(tell: () => void): () => void {
  const keyboard = KeyboardEvents.addListener('keyboardDidHide', () => requestAnimationFrame(tell));
  return () => keyboard.remove();
}

/** For the button that comes next, which would stay below the edge. */
export function useInSightAfterTyping(isNext: boolean): RefObject<View | null> {
  const form = useForm();
  const { bottom } = useSafeAreaInsets();
  const button = useRef<View>(null);
  useEffect(() => {
    if (!isNext || !form) return;
    const reveal = () => button.current && form.reveal(button.current, bottom + space.lg);
    return onHeadBack(reveal);
  }, [isNext, form, bottom]);
  return button;
}

import { useFocusEffect } from '@react-navigation/native';
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { Keyboard, type TextInput } from 'react-native';
import { useStore } from 'zustand';
import { subscribeToHardwareBack } from '../../device/hardwareBack';
import { getStickers, stickerCache } from '../../services/api/stickers';

/** A keyboard that rises over the panel has covered it by then. */
const COVERED_AFTER_MS = 350;
const LOWEST_KEYBOARD = 120;

export interface StickerPlace {
  isOffered: boolean;
  isOpen: boolean;
  height: number;
  toggle: () => void;
  onInputFocus: () => void;
}

/**
 * The stickers lie where the keyboard was, so that the field above stays where it is while one replaces the other. They
 * go with the field when nothing can be written any more.
 */
export function useStickerPlace(inputRef: RefObject<TextInput | null>, canWrite: boolean): StickerPlace {
  const isOffered = useStore(stickerCache, ({ state }) => state !== null) && canWrite;
  const [isWanted, setWanted] = useState(false);
  const isOpen = isWanted && isOffered;
  const [keyboardHeight, setKeyboardHeight] = useState(300);
  const covering = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    getStickers().catch(() => {});
    const shown = Keyboard.addListener('keyboardDidShow', ({ endCoordinates: { height } }) => {
      if (height > LOWEST_KEYBOARD) setKeyboardHeight(height);
    });
    return () => {
      clearTimeout(covering.current);
      shown.remove();
    };
  }, []);

  const close = () => setWanted(false);
  useFocusEffect(useCallback(() => () => setWanted(false), []));
  useEffect(() => {
    if (!isOpen) return undefined;
    return subscribeToHardwareBack(() => {
      setWanted(false);
      return true;
    });
  }, [isOpen]);

  return {
    isOffered,
    isOpen,
    height: Math.min(360, Math.max(260, keyboardHeight)),
    toggle: () => {
      clearTimeout(covering.current);
      if (isOpen) inputRef.current?.focus();
      else {
        setWanted(true);
        Keyboard.dismiss();
      }
    },
    onInputFocus: () => {
      covering.current = setTimeout(close, COVERED_AFTER_MS);
    },
  };
}

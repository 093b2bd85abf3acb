/*
 * Hands on Expo's status bar, typed to take only `style`.
 */
import { StatusBar as ExpoStatusBar, type StatusBarProps } from 'expo-status-bar';
import type { ComponentType } from 'react';

export const StatusBar: ComponentType<Pick<StatusBarProps, 'style'>> = ExpoStatusBar;

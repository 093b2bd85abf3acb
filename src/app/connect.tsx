import type { ComponentType } from 'react';
import { useStore } from 'zustand';
import { shallow } from 'zustand/shallow';
import { type ShellState, shellState } from './shellState';

/** A screen that takes its properties from the shell and is drawn again only when one of them changes. */
export function connect<Props extends object>(
  Screen: ComponentType<Props>,
  select: (state: ShellState) => Props,
): ComponentType {
  let props: Props | undefined;
  // Derived properties are new objects each time; those that say the same must stay the same.
  const read = (state: ShellState): Props => {
    const next = select(state);
    if (!props || !haveSameValues(props, next)) props = next;
    return props;
  };
  return function Connected() {
    return <Screen {...useStore(shellState, read)} />;
  };
}

const haveSameValues = <Props extends object>(one: Props, other: Props): boolean =>
  (Object.keys(one) as (keyof Props)[]).every((name) => shallow(one[name], other[name]));

import { type ComponentType, createElement } from 'react';
import { useStore } from 'zustand';
import { shallow } from 'zustand/shallow';
import { type ShellState, shellState } from '../shellState';

/** How a route names its screen: in a function, so that the screen's code is evaluated when it first opens. */
export type RouteScreen = { component: ComponentType } | { getComponent: () => ComponentType };

/** Gives a screen its properties from the shell; it is drawn again only when one of them changes. */
export function connect<Props extends object>(
  getScreen: () => ComponentType<Props>,
  select: (state: ShellState) => Props,
): RouteScreen {
  let props: Props | undefined;
  // Derived properties are new objects each time; those that say the same must stay the same.
  const read = (state: ShellState): Props => {
    const next = select(state);
    if (!props || !haveSameValues(props, next)) props = next;
    return props;
  };
  return {
    component: function Connected() {
      return createElement(getScreen(), useStore(shellState, read));
    },
  };
}

const haveSameValues = <Props extends object>(one: Props, other: Props): boolean =>
  (Object.keys(one) as (keyof Props)[]).every((name) => shallow(one[name], other[name]));

import { useRef } from "react";

interface Action {
  name: string;
  label?: string;
}

interface Props {
  accessibilityActions?: Action[];
  onAccessibilityAction?(event: { nativeEvent: { actionName: string } }): void;
  dataSet?: object;
}

/** A slider's keys. */
const ARROWS: Record<string, string> = { ArrowUp: "increment", ArrowDown: "decrement" };

/**
 * What a view offers to accessibility services beside the press. They choose one by sending
 * its label with a "contextmenu" event; the menu key of a computer takes the first.
 */
export function useAccessibilityActions(view: object): object {
  const { accessibilityActions, onAccessibilityAction, ...props }: Props = view;
  const latest = useRef(accessibilityActions);
  // React Native on Android does not take actions away with the property.
  latest.current = accessibilityActions ?? latest.current;
  const actions = latest.current;
  if (!actions) return props;
  const perform = (action: Action | undefined) => {
    if (action) onAccessibilityAction?.({ nativeEvent: { actionName: action.name } });
  };
  return {
    ...props,
    dataSet: { ...props.dataSet, actions: JSON.stringify(actions.map(({ label }) => label)) },
    onContextMenu(event: { nativeEvent: PointerEvent | CustomEvent; stopPropagation(): void }) {
      const { nativeEvent } = event;
      event.stopPropagation();
      if (!("pointerType" in nativeEvent)) {
        perform(actions.find(({ label }) => label === nativeEvent.detail));
      } else if (nativeEvent.pointerType === "") {
        perform(actions.find(({ name }) => !Object.values(ARROWS).includes(name)));
      }
    },
    onKeyDown(event: { key: string; preventDefault(): void }) {
      const action = actions.find(({ name }) => name === ARROWS[event.key]);
      if (!action) return;
      // The list would scroll.
      event.preventDefault();
      perform(action);
    },
  };
}

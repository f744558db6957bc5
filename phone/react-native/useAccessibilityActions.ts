import { useRef } from "react";

interface AccessibilityAction {
  name: string;
  label?: string;
}

interface Props {
  accessibilityActions?: AccessibilityAction[];
  onAccessibilityAction?(event: { nativeEvent: { actionName: string } }): void;
  dataSet?: object;
}

/** A slider's keys. */
const ARROW_KEY_ACTIONS: Record<string, string> = { ArrowUp: "increment", ArrowDown: "decrement" };

/**
 * What a view offers to accessibility services beside the press. They choose one by sending
 * its label with a "contextmenu" event; the menu key of a computer takes the first.
 */
export function useAccessibilityActions(viewProps: object): object {
  const { accessibilityActions, onAccessibilityAction, ...props }: Props = viewProps;
  const latestActions = useRef(accessibilityActions);
  // React Native on Android does not take actions away with the property.
  latestActions.current = accessibilityActions ?? latestActions.current;
  const actions = latestActions.current;
  if (!actions) return props;
  const performAction = (action: AccessibilityAction | undefined) => {
    if (action) onAccessibilityAction?.({ nativeEvent: { actionName: action.name } });
  };
  return {
    ...props,
    dataSet: {
      ...props.dataSet,
      actions: JSON.stringify(actions.map(({ name, label = name }) => label)),
    },
    onContextMenu(event: { nativeEvent: PointerEvent | CustomEvent; stopPropagation(): void }) {
      const { nativeEvent } = event;
      event.stopPropagation();
      if (!("pointerType" in nativeEvent)) {
        performAction(actions.find(({ name, label = name }) => label === nativeEvent.detail));
      } else if (nativeEvent.pointerType === "") {
        performAction(actions.find(({ name }) => !Object.values(ARROW_KEY_ACTIONS).includes(name)));
      }
    },
    onKeyDown(event: { key: string; preventDefault(): void }) {
      const action = actions.find(({ name }) => name === ARROW_KEY_ACTIONS[event.key]);
      if (!action) return;
      // The list would scroll.
      event.preventDefault();
      performAction(action);
    },
  };
}

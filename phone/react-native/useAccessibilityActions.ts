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

/** The keys that change the value of a slider. */
const ARROW_KEY_ACTIONS: Record<string, string> = { ArrowUp: "increment", ArrowDown: "decrement" };

/**
 * Adds the accessibility actions of a view to the props of its element.
 *
 * A "contextmenu" event with the label of an action performs that action. The menu key of a
 * computer performs the first action that has no arrow key.
 */
export function useAccessibilityActions(viewProps: object): object {
  const { accessibilityActions, onAccessibilityAction, ...props }: Props = viewProps;
  const latestActions = useRef(accessibilityActions);
  // On Android, React Native keeps the actions when the prop is removed.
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
      // Otherwise, the arrow keys would also scroll the list.
      event.preventDefault();
      performAction(action);
    },
  };
}

/** @jsxImportSource react */
import type { ReactNode } from "react";
import { View } from "react-native-web";
import WebListCell from "react-native-web/dist/vendor/react-native/VirtualizedList/VirtualizedListCellRenderer";

interface Props {
  [name: string]: unknown;
}
interface State {
  separatorProps: { leadingItem: unknown };
}

/** Without a block around each item, the browser would lay out all of them for every new one. */
function CellContainer({ cellKey: _, index: _index, item: _item, ...viewProps }: Props): ReactNode {
  return (
    <div>
      <View {...viewProps} />
    </div>
  );
}

/**
 * One item of a list. As on a phone, it is drawn anew when it has changed, not
 * with each item that comes into sight: react-native-web has an older version.
 */
export default class ListCell extends WebListCell<Props, State> {
  static defaultProps = { CellRendererComponent: CellContainer };

  static getDerivedStateFromProps({ item }: Props, { separatorProps }: State): State | null {
    const isSame = item === separatorProps.leadingItem;
    return isSame ? null : { separatorProps: { ...separatorProps, leadingItem: item } };
  }

  override shouldComponentUpdate(props: Props, state: State): boolean {
    return state !== this.state || Object.keys(props).some((name) => this.#hasChanged(name, props));
  }

  /** The list makes a function for the focus at each drawing, which always does the same. */
  #hasChanged(propName: string, props: Props): boolean {
    return propName !== "onCellFocusCapture" && props[propName] !== this.props[propName];
  }
}

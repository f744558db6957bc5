import { Component, type ReactNode } from "react";
import { reportException } from "../../foundation/errorReporting";

interface Props {
  /** If this value changes after an error, the boundary renders its children again. */
  resetKey?: unknown;
  onError?(): void;
  fallback?: ReactNode;
  children: ReactNode;
}

interface State {
  hasFailed: boolean;
  resetKey: unknown;
}

/**
 * Reports errors that the components inside it throw while rendering or in effects. Then renders
 * the fallback instead of its children, or nothing without a fallback.
 */
export class ErrorBoundary extends Component<Props, State> {
  override state: State = { hasFailed: false, resetKey: this.props.resetKey };

  static getDerivedStateFromError(): Partial<State> {
    return { hasFailed: true };
  }

  static getDerivedStateFromProps({ resetKey }: Props, state: State): State | null {
    return Object.is(resetKey, state.resetKey) ? null : { hasFailed: false, resetKey };
  }

  override componentDidCatch(error: unknown): void {
    reportException(error);
    this.props.onError?.();
  }

  override render(): ReactNode {
    return this.state.hasFailed ? this.props.fallback : this.props.children;
  }
}

import { Component, type ReactNode } from "react";
import { reportException } from "../../foundation/errorReporting";

interface Props {
  /** Another one gives the children another chance. */
  resetKey?: unknown;
  onError?(): void;
  fallback?: ReactNode;
  children: ReactNode;
}

interface State {
  hasFailed: boolean;
  resetKey: unknown;
}

/** Reports what cannot be drawn, and draws the fallback in its place, or nothing. */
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

import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import type { Point } from "../keys/findCellAt";
import type { TouchTarget } from "./createTargetPress";

type TargetRef = { readonly current: TouchTarget };

/**
 * For this long after candidates have moved, touches are assumed to be aimed at the old positions.
 */
const REACTION_TIME_MS = 250;

/** Keeps track of the candidates, syllables and symbols that are displayed next to the keys. */
export class TouchTargets {
  readonly #displayed = new Set<TargetRef>();
  /**
   * The targets and their positions just before candidates from the server were inserted, and the
   * composition at that time.
   */
  #previous = { targets: new Map<TargetRef, TouchTarget>(), composition: {}, movedAt: 0 };

  /** Makes a displayed target touchable. Returns a function that ends this. */
  addTarget(target: TargetRef): () => void {
    this.#displayed.add(target);
    return () => void this.#displayed.delete(target);
  }

  findTargetAt(point: Point): TouchTarget | undefined {
    const targets =
      this.#getPreviousTargets()?.values() ?? [...this.#displayed].map(({ current }) => current);
    return [...targets].find((target) => target.createHitTest()(point));
  }

  /** Selects a target without a touch, for example when a screen reader presses it. */
  selectTarget(target: TargetRef): void {
    (this.#getPreviousTargets()?.get(target) ?? target.current).select();
  }

  /**
   * Stores the current positions of the targets. Must be called before displayed candidates move.
   */
  rememberTargetPositions(): void {
    const targets = [...this.#displayed].map((target) => {
      const isInTarget = target.current.createHitTest();
      return [target, { ...target.current, createHitTest: () => isInTarget }] as const;
    });
    const { composition } = useInputMethodEngineState.getState();
    this.#previous = { targets: new Map(targets), composition, movedAt: performance.now() };
  }

  /**
   * Returns the previous targets while the user may still be aiming at them. This ends with the
   * next key press, and at the latest after `REACTION_TIME_MS`.
   */
  #getPreviousTargets(): Map<TargetRef, TouchTarget> | undefined {
    const { targets, composition, movedAt } = this.#previous;
    const isCurrent = composition === useInputMethodEngineState.getState().composition;
    return isCurrent && performance.now() - movedAt < REACTION_TIME_MS ? targets : undefined;
  }
}

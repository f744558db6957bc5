import { Fragment, type ReactNode } from "react";

/** A translated sentence, with pieces such as a link or a picture where its language wants them. */
export function fillSentence(sentence: string, pieces: Record<string, ReactNode>): ReactNode {
  return sentence
    .split(/{{(\w+)}}/)
    .map((piece, place) => (
      <Fragment key={piece}>{place % 2 === 0 ? piece : pieces[piece]}</Fragment>
    ));
}

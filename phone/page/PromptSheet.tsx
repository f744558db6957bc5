import { useState } from "react";
import type { Phone } from "../core/Phone";
import type { Prompt } from "../core/PromptQueue";
import { StarIcon } from "./icons";
import { keepFocus } from "./keepFocus";
import "./prompt.css";

/** Displays the current system prompt over the open app. */
export function PromptSheet({ phone }: { phone: Phone }) {
  const prompt = phone.prompts.current;
  if (!prompt) return null;
  return (
    <div className="prompt-shade" onMouseDown={keepFocus}>
      <PromptDialog
        key={prompt.title}
        prompt={prompt}
        onChoose={(choice) => phone.prompts.resolveCurrentPrompt(choice)}
      />
    </div>
  );
}

function PromptDialog({ prompt, onChoose }: { prompt: Prompt; onChoose(choice: string): void }) {
  const { title, text, choices, hasStarRating } = prompt;
  const [rating, setRating] = useState(0);
  return (
    <div className="prompt" role="alertdialog" aria-label={title}>
      <p>{title}</p>
      {text && <p className="text">{text}</p>}
      {hasStarRating && (
        <div className="stars">
          {[1, 2, 3, 4, 5].map((star) => (
            <button
              key={star}
              type="button"
              aria-label={`${star} of 5 stars`}
              aria-pressed={star <= rating}
              onClick={() => setRating(star)}
            >
              <StarIcon />
            </button>
          ))}
        </div>
      )}
      {choices.map((choice) => (
        <button
          key={choice}
          type="button"
          disabled={hasStarRating && choice === "Submit" && !rating}
          onClick={() => onChoose(choice)}
        >
          {choice}
        </button>
      ))}
    </div>
  );
}

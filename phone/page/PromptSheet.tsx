import { useState } from "react";
import type { Phone } from "../core/Phone";
import type { Prompt } from "../core/Prompts";
import { StarIcon } from "./icons";
import { keepFocus } from "./keepFocus";
import "./prompt.css";

/** The system's question over whatever is in front. */
export function PromptSheet({ phone }: { phone: Phone }) {
  const prompt = phone.prompts.open;
  if (!prompt) return null;
  return (
    <div className="prompt-shade" onMouseDown={keepFocus}>
      <Question
        key={prompt.title}
        prompt={prompt}
        answer={(choice) => phone.prompts.answer(choice)}
      />
    </div>
  );
}

function Question({ prompt, answer }: { prompt: Prompt; answer(choice: string): void }) {
  const { title, text, choices, stars } = prompt;
  const [rating, setRating] = useState(0);
  return (
    <div className="prompt" role="alertdialog" aria-label={title}>
      <p>{title}</p>
      {text && <p className="text">{text}</p>}
      {stars && (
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
          disabled={stars && choice === "Submit" && !rating}
          onClick={() => answer(choice)}
        >
          {choice}
        </button>
      ))}
    </div>
  );
}

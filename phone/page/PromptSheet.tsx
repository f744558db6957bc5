import type { Phone } from "../core/Phone";
import { keepFocus } from "./keepFocus";
import "./prompt.css";

/** The system's question over whatever is in front. */
export function PromptSheet({ phone }: { phone: Phone }) {
  const prompt = phone.prompts.open;
  if (!prompt) return null;
  return (
    <div className="prompt-shade" onMouseDown={keepFocus}>
      <div className="prompt" role="alertdialog" aria-label={prompt.title}>
        <p>{prompt.title}</p>
        {prompt.choices.map((choice) => (
          <button key={choice} type="button" onClick={() => phone.prompts.answer(choice)}>
            {choice}
          </button>
        ))}
      </div>
    </div>
  );
}

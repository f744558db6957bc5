import type { Phone } from "../core/Phone";
import "./prompt.css";

/** The system's question over whatever is in front. */
export function PromptSheet({ phone }: { phone: Phone }) {
  const prompt = phone.prompts.open;
  if (!prompt) return null;
  return (
    // The field that is written in keeps the focus.
    <div className="prompt-shade" onMouseDown={(event) => event.preventDefault()}>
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

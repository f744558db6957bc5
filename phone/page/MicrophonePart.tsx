import { useEffect, useState } from "react";
import { SAMPLE_RATE } from "../audioFiles";
import type { SettingsChange } from "../contract";
import type { Phone } from "../core/Phone";
import { PlayIcon, StopIcon } from "./icons";
import { keepFocus } from "./keepFocus";
import { LevelBars } from "./LevelBars";
import { Row, Switch } from "./rows";
import { type Sentence, sentencesFor } from "./sentences";
import { readSound } from "./sound";

const FREE: SettingsChange = { microphoneTaken: false, phoneCall: false, microphoneBroken: false };
const STATES: { name: string; change: SettingsChange }[] = [
  { name: "Free", change: FREE },
  { name: "Used by another app", change: { ...FREE, microphoneTaken: true } },
  { name: "In a phone call", change: { ...FREE, phoneCall: true } },
  { name: "Broken", change: { ...FREE, microphoneBroken: true } },
];

/** Sentences to say into the microphone, and what can go wrong with it. */
export function MicrophonePart({ phone, onChosen }: { phone: Phone; onChosen: () => void }) {
  const { computerMicrophone, microphoneTaken, phoneCall, microphoneBroken } = phone.settings.now;
  const { spoken, isUnplayable, press } = useSpokenSentence(phone);
  // The page may lose its phone in the middle of a recording, which would listen on.
  useEffect(() => () => phone.settings.change({ computerMicrophone: false }), [phone]);
  const state = microphoneTaken ? 1 : phoneCall ? 2 : microphoneBroken ? 3 : 0;
  return (
    <section aria-label="Microphone">
      <h2>
        Microphone
        <LevelBars phone={phone} />
      </h2>
      <p className="hint" role="status" data-trouble={isUnplayable}>
        {isUnplayable
          ? "This browser cannot play the sentence."
          : spoken && !spoken.length
            ? "Said as soon as you record."
            : "Let it hear a sentence:"}
      </p>
      {sentencesFor(phone.front).map((sentence) => (
        <SentenceButton
          key={sentence.text}
          sentence={sentence}
          spoken={spoken?.sentence === sentence ? spoken : null}
          onPress={() => {
            press(sentence);
            // The next tap is on the phone, which the drawer may cover.
            onChosen();
          }}
        />
      ))}
      <Switch
        label="Hears you"
        trouble={computerMicrophone ? "" : phone.microphone.trouble}
        on={computerMicrophone}
        set={(on) => phone.settings.change({ computerMicrophone: on })}
      />
      <Row label="Status">
        <select
          aria-label="State of the microphone"
          value={state}
          onChange={({ target }) => phone.settings.change(STATES[+target.value]?.change ?? FREE)}
        >
          {STATES.map(({ name }, index) => (
            <option key={name} value={index}>
              {name}
            </option>
          ))}
        </select>
      </Row>
    </section>
  );
}

interface Spoken {
  sentence: Sentence;
  /** In seconds; without one the sentence waits for a recording. */
  length?: number;
}

function SentenceButton(props: { sentence: Sentence; spoken: Spoken | null; onPress: () => void }) {
  const { sentence, spoken } = props;
  return (
    <button
      type="button"
      className="sentence"
      aria-pressed={spoken !== null}
      onMouseDown={keepFocus}
      onClick={props.onPress}
    >
      {spoken ? <StopIcon /> : <PlayIcon />}
      <span>
        {sentence.text}
        <small>{sentence.use}</small>
      </span>
      {spoken?.length && <i style={{ animationDuration: `${spoken.length}s` }} />}
    </button>
  );
}

/**
 * A chosen sentence is said as soon as an app records. Until that recording ends
 * the phone does not hear the room, and nobody is asked for the computer's microphone.
 */
function useSpokenSentence(phone: Phone) {
  const [spoken, setSpoken] = useState<Spoken | null>(null);
  const [isUnplayable, setUnplayable] = useState(false);
  const [deaf, setDeaf] = useState(false);
  const { isRecording } = phone;
  const waiting = spoken && !spoken.length ? spoken.sentence : null;

  useEffect(() => {
    if (!waiting || !isRecording) return;
    let wanted = true;
    const say = async (samples: Int16Array) => {
      if (!wanted) return;
      setSpoken({ sentence: waiting, length: samples.length / SAMPLE_RATE });
      await phone.microphone.play(samples);
      setSpoken((now) => (now?.sentence === waiting ? null : now));
    };
    readSound(waiting.sound).then(say, () => {
      if (!wanted) return;
      setSpoken(null);
      setUnplayable(true);
    });
    return () => {
      wanted = false;
    };
  }, [phone, waiting, isRecording]);

  useEffect(() => {
    // The rest must not slip into the next recording.
    if (!isRecording) phone.microphone.stopPlaying();
  }, [phone, isRecording]);

  useEffect(() => {
    if (!deaf || spoken || isRecording) return;
    setDeaf(false);
    phone.settings.change({ computerMicrophone: true });
  }, [phone, deaf, spoken, isRecording]);

  const press = (sentence: Sentence) => {
    phone.microphone.stopPlaying();
    setUnplayable(false);
    if (spoken?.sentence === sentence) {
      setSpoken(null);
      return;
    }
    if (phone.settings.now.computerMicrophone) {
      setDeaf(true);
      phone.settings.change({ computerMicrophone: false });
    }
    setSpoken({ sentence });
  };
  return { spoken, isUnplayable, press };
}

import { useEffect, useState } from "react";
import { SAMPLE_RATE } from "../audioFiles";
import type { SettingsChange } from "../contract";
import type { Phone } from "../core/Phone";
import { loadAudioSamples } from "./audio";
import { DrawerRow, DrawerSwitch } from "./drawerRows";
import { PlayIcon, StopIcon } from "./icons";
import { keepFocus } from "./keepFocus";
import { LevelBars } from "./LevelBars";
import { getSampleSentences, type SampleSentence } from "./sampleSentences";

const AVAILABLE_MICROPHONE_SETTINGS: SettingsChange = {
  microphoneTaken: false,
  phoneCall: false,
  microphoneBroken: false,
};
const MICROPHONE_STATES: { name: string; change: SettingsChange }[] = [
  { name: "Free", change: AVAILABLE_MICROPHONE_SETTINGS },
  {
    name: "Used by another app",
    change: { ...AVAILABLE_MICROPHONE_SETTINGS, microphoneTaken: true },
  },
  { name: "In a phone call", change: { ...AVAILABLE_MICROPHONE_SETTINGS, phoneCall: true } },
  { name: "Broken", change: { ...AVAILABLE_MICROPHONE_SETTINGS, microphoneBroken: true } },
];

/** Lets the user play sentences into the simulated microphone and simulate microphone problems. */
export function MicrophoneSection({ phone, onSelect }: { phone: Phone; onSelect: () => void }) {
  const { computerMicrophone, microphoneTaken, phoneCall, microphoneBroken } =
    phone.settings.current;
  const { playback, hasPlaybackError, toggleSentence } = useSentencePlayback(phone);
  // Turn off the computer's microphone on unmount, which happens if the page loses the connection
  // to the phone.
  useEffect(() => () => phone.settings.update({ computerMicrophone: false }), [phone]);
  const stateIndex = microphoneTaken ? 1 : phoneCall ? 2 : microphoneBroken ? 3 : 0;
  return (
    <section aria-label="Microphone">
      <h2>
        Microphone
        <LevelBars phone={phone} />
      </h2>
      <p className="hint" role="status" data-trouble={hasPlaybackError}>
        {hasPlaybackError
          ? "This browser cannot play the sentence."
          : playback && !playback.durationSeconds
            ? "Plays as soon as you start to dictate."
            : "Play a sentence into the microphone:"}
      </p>
      {getSampleSentences(phone.foregroundApp).map((sentence) => (
        <SentenceButton
          key={sentence.text}
          sentence={sentence}
          playback={playback?.sentence === sentence ? playback : null}
          onPress={() => {
            toggleSentence(sentence);
            // Close the drawer, because it can cover the phone, which the user taps next.
            onSelect();
          }}
        />
      ))}
      <DrawerSwitch
        label="Hears you"
        errorMessage={computerMicrophone ? "" : phone.microphone.errorMessage}
        isOn={computerMicrophone}
        onChange={(isOn) => phone.settings.update({ computerMicrophone: isOn })}
      />
      <DrawerRow label="Status">
        <select
          aria-label="State of the microphone"
          value={stateIndex}
          onChange={({ target }) =>
            phone.settings.update(
              MICROPHONE_STATES[+target.value]?.change ?? AVAILABLE_MICROPHONE_SETTINGS,
            )
          }
        >
          {MICROPHONE_STATES.map(({ name }, index) => (
            <option key={name} value={index}>
              {name}
            </option>
          ))}
        </select>
      </DrawerRow>
    </section>
  );
}

interface SentencePlayback {
  sentence: SampleSentence;
  /** Length of the sentence in seconds. Undefined until playback starts. */
  durationSeconds?: number;
}

function SentenceButton(props: {
  sentence: SampleSentence;
  playback: SentencePlayback | null;
  onPress: () => void;
}) {
  const { sentence, playback } = props;
  return (
    <button
      type="button"
      className="sentence"
      aria-pressed={playback !== null}
      onMouseDown={keepFocus}
      onClick={props.onPress}
    >
      {playback ? <StopIcon /> : <PlayIcon />}
      <span>
        {sentence.text}
        <small>{sentence.purpose}</small>
      </span>
      {playback?.durationSeconds && (
        <i style={{ animationDuration: `${playback.durationSeconds}s` }} />
      )}
    </button>
  );
}

/**
 * Plays the selected sentence as soon as an app is recording. The computer's microphone stays off
 * until the recording has ended, so that the browser doesn't ask for permission.
 */
function useSentencePlayback(phone: Phone) {
  const [playback, setPlayback] = useState<SentencePlayback | null>(null);
  const [hasPlaybackError, setHasPlaybackError] = useState(false);
  const [isMuted, setIsMuted] = useState(false);
  const { isRecording } = phone;
  const pendingSentence = playback && !playback.durationSeconds ? playback.sentence : null;

  useEffect(() => {
    if (!pendingSentence || !isRecording) return;
    let isActive = true;
    const playSentence = async (samples: Int16Array) => {
      if (!isActive) return;
      setPlayback({ sentence: pendingSentence, durationSeconds: samples.length / SAMPLE_RATE });
      await phone.microphone.playSimulatedInput(samples);
      setPlayback((current) => (current?.sentence === pendingSentence ? null : current));
    };
    loadAudioSamples(pendingSentence.audioUrl).then(playSentence, () => {
      if (!isActive) return;
      setPlayback(null);
      setHasPlaybackError(true);
    });
    return () => {
      isActive = false;
    };
  }, [phone, pendingSentence, isRecording]);

  useEffect(() => {
    // Stop the sentence when the recording ends, so that the rest isn't played into the next
    // recording.
    if (!isRecording) phone.microphone.stopSimulatedInput();
  }, [phone, isRecording]);

  useEffect(() => {
    if (!isMuted || playback || isRecording) return;
    setIsMuted(false);
    phone.settings.update({ computerMicrophone: true });
  }, [phone, isMuted, playback, isRecording]);

  const toggleSentence = (sentence: SampleSentence) => {
    phone.microphone.stopSimulatedInput();
    setHasPlaybackError(false);
    if (playback?.sentence === sentence) {
      setPlayback(null);
      return;
    }
    if (phone.settings.current.computerMicrophone) {
      setIsMuted(true);
      phone.settings.update({ computerMicrophone: false });
    }
    setPlayback({ sentence });
  };
  return { playback, hasPlaybackError, toggleSentence };
}

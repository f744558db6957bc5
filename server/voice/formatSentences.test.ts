import { expect, it } from "vitest";
import { formatSentences } from "./formatSentences";

/**
 * Creates the recogniser's output for these words. "." stands for a pause of half a second, which
 * the recogniser reports as 0.4 seconds.
 */
function recognise(words: string) {
  let pause = 0.1;
  return words.split(" ").flatMap((text) => {
    if (text === ".") pause = 0.4;
    if (text === ".") return [];
    const word = { text, pause };
    pause = 0;
    return [word];
  });
}

it.each([
  ["", ""],
  ["um", ""],
  ["i will be um ten minutes late", "I will be ten minutes late."],
  ["see you on friday . i'm glad", "See you on Friday. I'm glad."],
  ["thanks . um . bye", "Thanks. Bye."],
  ["could you help me . where is it", "Could you help me? Where is it?"],
  ["how much does it cost in may", "How much does it cost in May?"],
  ["you may march on", "You may march on."],
  ["what a day", "What a day."],
  ["ask morvex about the ip address", "Ask Morvex about the IP address."],
  ["iphone ships", "iPhone ships."],
  ["apples are good", "Apples are good."],
  ["c plus plus costs a lot", "C plus plus costs a lot."],
])('formats the spoken words %j as %j (a spoken "." is a pause)', (words, text) => {
  const dictionary = ["Morvex", "IP", "iPhone", "app", "$1 (x"];
  expect(formatSentences(words ? recognise(words) : [], dictionary)).toBe(text);
});

/*
 * Checks how call settings are read from the wire and written back, how the offered models are
 * grouped by provider, and how languages are switched on and off. All of it runs on plain
 * functions, without rendering a component.
 */
import { expect, test } from "vitest";
import { readCallAutomation, transcriptionToWire } from "@/entities/call-settings/automation";
import { callSettingFields } from "@/entities/call-settings/records";
import { record } from "@/shared/lib/wire/record";
import { groupTranscriptionModels, toggleLanguage } from "./transcriptionChoice";
import { parseTranscriptionCatalog } from "./useTranscriptionModels";

const usual = { isVideoRecording: false, isTranscription: false, transcription: null };
const model = { provider: "OPENAI", model: "listen", languages: null };

// Each row has a title, what is sent and what is to be known. A switch that isn't a boolean counts
// as off, and the unknown field "family" is dropped.
test.each([
  ["nothing said of calls", { is_call_recording: true }, null],
  ["the usual model", { call_transcription: null }, usual],
  ["a setting that is no switch", { is_call_transcription: "yes" }, usual],
  ["a model", { call_transcription: { ...model, family: "x" } }, { ...usual, transcription: model }],
])("what happens in calls by itself, with %s", (_, sent, known) => {
  const place = record(callSettingFields)(sent);
  expect(place && readCallAutomation(place)).toEqual(known);
});

test("a chosen model that is no longer offered stays among those of its provider", () => {
  const offered = (provider: string, name: string) => ({ provider, name });
  // The last one has no provider and must not turn up in any group.
  const models = [offered("A", "1"), offered("B", "1"), offered("A", "2"), { name: "without provider" }];
  const catalog = parseTranscriptionCatalog({ models });
  // Model "9" isn't in the catalog, so it can reach the group of "B" only through the chosen
  // setting, and comes last there.
  const chosen = { provider: "B", model: "9", languages: null };
  const names = groupTranscriptionModels(catalog, chosen).map((group) => [
    group.provider,
    ...group.models.map(({ name }) => name),
  ]);
  expect(names).toEqual([
    ["A", "1", "2"],
    ["B", "1", "9"],
  ]);
});

test("without a chosen language the model chooses", () => {
  const inRussian = { ...model, languages: ["ru"] };
  expect(toggleLanguage(inRussian, "en")).toEqual(["ru", "en"]);
  // Taking away the last language gives null and not an empty list.
  expect(toggleLanguage(inRussian, "ru")).toBeNull();
  // An empty list goes out as null too, so both ways of having no language are the same on the
  // wire.
  expect(transcriptionToWire({ ...model, languages: [] })).toEqual(model);
});

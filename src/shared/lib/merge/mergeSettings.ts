import { mergeFields, mergeList } from "./mergeList";

/** As `mergeFields`, for records that hold lists of ids too. */
export function mergeSettings<Settings extends object>(
  before: Settings,
  mine: Settings,
  newest: Settings,
): Settings {
  const names = Object.keys(mine) as (keyof Settings)[];
  const lists = names.flatMap((name) => {
    const [old, own, theirs] = [before[name], mine[name], newest[name]];
    const areLists = Array.isArray(old) && Array.isArray(own) && Array.isArray(theirs);
    return areLists ? [[name, mergeList(old, own, theirs, String)]] : [];
  });
  return { ...mergeFields(before, mine, newest), ...Object.fromEntries(lists) };
}

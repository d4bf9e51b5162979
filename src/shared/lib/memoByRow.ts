/**
 * `useMemo` for each row of a long list: `make` runs again only for another row object or other `inputs`. What is
 * remembered goes away with its row.
 */
export function memoByRow<Result>() {
  const known = new WeakMap<object, { inputs: readonly unknown[]; result: Result }>();
  return (row: object, inputs: readonly unknown[], make: () => Result): Result => {
    const last = known.get(row);
    if (last && inputs.every((input, index) => input === last.inputs[index])) return last.result;
    const result = make();
    known.set(row, { inputs, result });
    return result;
  };
}

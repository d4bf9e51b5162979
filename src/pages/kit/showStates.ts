const STATES = /(?<!\\):(hover|focus-visible)\b/g;

/** Lets the page's own styles for the pointer and the keyboard also apply to `data-shown="hover"` and "focus-visible". */
export function showStates(sheets: Iterable<CSSStyleSheet | CSSGroupingRule> = document.styleSheets): void {
  for (const { cssRules } of sheets) {
    for (const rule of cssRules) {
      if (rule instanceof CSSStyleRule) {
        rule.selectorText = rule.selectorText.replace(STATES, ':is(:$1, [data-shown="$1"])');
      }
      if (rule instanceof CSSStyleRule || rule instanceof CSSGroupingRule) showStates([rule]);
    }
  }
}

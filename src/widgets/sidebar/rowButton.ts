import type { KeyboardEvent } from "react";

/** Makes a whole row act as a button, with other buttons inside that keep their own keys. */
export function rowButton(onPress: () => void) {
  return {
    role: "button",
    tabIndex: 0,
    onClick: onPress,
    onKeyDown(event: KeyboardEvent) {
      if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
      event.preventDefault();
      onPress();
    },
  };
}

/** They stand in an open list of people to add, and would be forgotten with the details. */
export const hasTickedPeople = () =>
  document.querySelector("[data-slot=popover-content] [role=option][aria-checked=true]") !== null;

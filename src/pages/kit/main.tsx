import { createRoot } from "react-dom/client";
import { KitPage } from "./KitPage";
import { showStates } from "./showStates";

showStates();

const root = document.getElementById("root");
if (root) createRoot(root).render(<KitPage />);

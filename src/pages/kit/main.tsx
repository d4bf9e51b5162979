import { createRoot } from "react-dom/client";
import { KitPage } from "./KitPage";

const root = document.getElementById("root");
if (root) createRoot(root).render(<KitPage />);

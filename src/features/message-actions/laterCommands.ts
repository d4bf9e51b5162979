export { complain } from "./complain";
export { pinMessage } from "./pinMessage";
export { removeFile } from "./removeFile";

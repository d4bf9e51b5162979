import { create } from "qrcode";

interface QrCodeProps {
  text: string;
  label: string;
  /** The product's mark in the middle; the code then repeats enough of itself to be read all the same. */
  hasLogo?: boolean;
}

export default function QrCode({ text, label, hasLogo = false }: QrCodeProps) {
  const { size, data } = create(text, { errorCorrectionLevel: hasLogo ? "H" : "M" }).modules;
  const path = Array.from(data, (isDark, index) =>
    isDark ? `M${index % size} ${Math.floor(index / size)}h1v1h-1z` : "",
  ).join("");
  const logo = size / 5;
  const place = (size - logo) / 2;
  return (
    <svg role="img" aria-label={label} viewBox={`0 0 ${size} ${size}`} shapeRendering="crispEdges">
      <path d={path} fill="#000" />
      {hasLogo && (
        <>
          <rect x={place - 1} y={place - 1} width={logo + 2} height={logo + 2} fill="#fff" />
          <image href="/icons/logo.png" x={place} y={place} width={logo} height={logo} />
        </>
      )}
    </svg>
  );
}

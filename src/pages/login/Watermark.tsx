const NIB = "M34 26h12c4 6 4 12 0 18l-6 13-6-13c-4-6-4-12 0-18Z";
const INNER_NIB = "M35 27.5h10c3 5 3 10 0 15l-4 9v-10.5a3.4 3.4 0 1 0-2 0V51.5l-4-9c-3-5-3-10 0-15Z";

/** The product's mark without its tile. */
export function Watermark({ className }: { className?: string }) {
  return (
    <svg aria-hidden viewBox="8 7 50 50" className={className}>
      <mask id="watermark-nib">
        <rect width="64" height="64" fill="#fff" />
        <path d={NIB} transform="rotate(-45 40 39)" stroke="#000" strokeWidth="3.5" />
      </mask>
      <circle
        cx="30"
        cy="29"
        r="15.5"
        fill="none"
        stroke="currentColor"
        strokeWidth="6"
        mask="url(#watermark-nib)"
      />
      <path d={INNER_NIB} transform="rotate(-45 40 39)" fillRule="evenodd" fill="currentColor" />
    </svg>
  );
}

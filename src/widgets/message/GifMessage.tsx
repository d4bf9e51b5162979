import { ImageLink } from "@/widgets/message-text/InlineImage";

export default function GifMessage({ url }: { url: string }) {
  return (
    <div data-testid="message-gif" className="mt-1.5">
      <ImageLink href={url} />
    </div>
  );
}

import { useContext } from "react";
import { parseDocLink } from "@/entities/documents/links";
import { MarkdownArticle } from "@/shared/ui/markdown/MarkdownArticle";
import DocumentCitation from "@/widgets/document-citations/DocumentCitation";
import { homeOfDocument } from "./homeOfDocument";
import { MarkdownContext } from "./markdownContext";
import { Quote, SEARCH_TEXT_LENGTH } from "./markdownElements";

/** A piece of a document. Where documents can't be opened, it is a quote like any other. */
export function DocumentQuote({ href, content }: { href: string; content: string }) {
  const surroundings = useContext(MarkdownContext);
  const { onOpenDocumentCitation, documentNameById } = surroundings;
  const citation = parseDocLink(href);
  const home = citation && homeOfDocument(citation.docId, surroundings);
  if (!citation || home === null || !onOpenDocumentCitation) {
    return (
      <Quote>
        <MarkdownArticle content={content} />
      </Quote>
    );
  }
  return (
    <DocumentCitation
      citation={citation}
      preview={content}
      home={home}
      documentName={documentNameById?.get(citation.docId)}
      onOpen={() =>
        onOpenDocumentCitation({
          ...citation,
          searchText: content.slice(0, SEARCH_TEXT_LENGTH),
          home,
        })
      }
    />
  );
}

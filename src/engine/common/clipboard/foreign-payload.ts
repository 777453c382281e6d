import type { HtmlNode } from './html/html-node'

/**
 * Converts a payload from another kind of document, such as cells of a sheet, to HTML. Returns undefined if it can't be
 * read. The code for this is loaded on demand, because few pastes need it.
 */
export async function readForeignPayload(payload: string): Promise<HtmlNode | undefined> {
  const { payloadAsHtml } = await import('./payload-as-html')
  return payloadAsHtml(payload)
}

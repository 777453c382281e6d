import type { TextPathDocument, TextPathItem } from './text-path-records'

/**
 * Moves the paths of items that look alike into the first of them, which leaves the others empty. Without `group`, the
 * text of each paragraph and what lies behind it are merged separately, so that neither covers the other. Also sets
 * `fills` and `lines` of the document.
 */
export function mergeItems(document: TextPathDocument, group?: readonly TextPathItem[]): void {
  const groups = group
    ? [group]
    : document.paragraphs.flatMap(({ lines }) => [
        lines.flatMap(line => line.collectText()),
        lines.flatMap(line => line.collectBehindText()),
      ])
  for (const items of groups) mergeGroup(items)
  document.fills = document.source.filter(({ paths }) => paths.some(({ isStroked }) => !isStroked))
  document.lines = document.source.filter(item => !document.fills.includes(item))
}

function mergeGroup(items: readonly TextPathItem[]): void {
  const firstItems: TextPathItem[] = []
  for (const item of items) {
    const mayJoin = item.comment === undefined && !item.staysAlone
    const first = mayJoin ? firstItems.find(other => other.looksLike(item)) : undefined
    if (first) {
      first.paths.push(...item.paths)
      item.paths = []
    } else if (mayJoin) firstItems.push(item)
  }
}

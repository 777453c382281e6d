import type { GraphicObjectBase } from '../objects/graphic-object-base'

const none: readonly GraphicObjectBase[] = []

/**
 * What a placeholder takes from others what it does not say itself, the nearest first: that of a slide from its layout, and
 * from the master. Empty for all other drawings, as on sheets and in documents.
 */
export function placeholderChain(
  drawing: GraphicObjectBase,
  isSingleBody = drawing.parent?.isSingleBody?.(drawing) ?? false,
): readonly GraphicObjectBase[] {
  const { ph } = drawing.props.nonVisual.nvPr
  const { parent } = drawing
  if (!ph || !parent?.placeholderSource) return none
  const chain: GraphicObjectBase[] = []
  // Damaged files can have pages that lead back to each other.
  const passed = new Set([parent])
  for (let page = parent.placeholderSource; page && !passed.has(page);) {
    const isNearest = page === parent.placeholderSource
    const found = page.findPlaceholder?.(ph, isNearest && parent.drawingParentKind === 'slide' ? isSingleBody : true)
    if (found && found !== drawing) chain.push(found)
    passed.add(page)
    const next = page.placeholderSource
    if (!next) break
    page = next
  }
  return chain
}

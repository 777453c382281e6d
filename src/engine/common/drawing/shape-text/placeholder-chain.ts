import type { GraphicObjectBase } from '../objects/graphic-object-base'

const none: readonly GraphicObjectBase[] = []

/**
 * Returns the placeholders from which a placeholder inherits missing properties, the nearest first: for a slide those
 * of its layout and its master. Empty for all other drawings, for example on sheets and in text documents.
 */
export function placeholderChain(
  drawing: GraphicObjectBase,
  isSingleBody = drawing.parent?.isSingleBody?.(drawing) ?? false,
): readonly GraphicObjectBase[] {
  const { ph } = drawing.props.nonVisual.nvPr
  const { parent } = drawing
  if (!ph || !parent?.placeholderSource) return none
  const chain: GraphicObjectBase[] = []
  // In damaged files, pages can refer to each other in a circle.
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

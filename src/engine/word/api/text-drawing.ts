import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Document } from '../document/document'
import { ownPart } from '../document/commands/header-footer-commands'
import { holderOf } from '../drawings/drawing-holders'
import { freshRelativeHeight } from '../drawings/drawing-order'
import { drawingsOf } from '../drawings/drawings-manager'
import { floatingPlacement, holderFor } from '../drawings/insert-drawing'
import { removeDrawings } from '../drawings/remove-drawings'
import { setWatermarkOfHeader } from '../drawings/watermark'
import type { CHeaderFooterPart } from '../sections/header-footer-part'
import { anchorFields, drawingRelativeHeight, DrawingType, WrapKind } from '../text/floating/paragraph-drawing'
import { BreakKind, type ParagraphItem } from '../text/item-contract'
import { addItem, removeItems } from '../text/run/run-content'
import { CRunBreak } from '../text/run/simple-elements'
import { CTextRun } from '../text/run/text-run'
import { choiceOf } from './api-object'
import { documentAround, isInDocument } from './text-places'
import { scriptEditing, type DrawingPlaces } from './script-change'

/**
 * For each wrapping style: whether the drawing is inline, how text flows around it, and whether it is behind the text.
 */
const wrappings = {
  inline: [true, WrapKind.None, false],
  square: [false, WrapKind.Square, false],
  tight: [false, WrapKind.Tight, true],
  through: [false, WrapKind.Through, true],
  topAndBottom: [false, WrapKind.TopAndBottom, false],
  behind: [false, WrapKind.None, true],
  inFront: [false, WrapKind.None, false],
} as const

/** Functions for drawings in text documents. */
export const placesInText: DrawingPlaces = {
  hold(graphic): ParagraphItem | undefined {
    const holder = holderOf(graphic)
    if (holder?.run || graphic.group) return undefined
    const { document } = scriptEditing()
    // A drawing that has become floating before it is in a text lies in front of the others.
    if (holder && !holder.isInline && document) holder.relativeHeight ??= freshRelativeHeight(document)
    const run = new CTextRun()
    run.fill([holder ?? holderFor(graphic)])
    return run
  },

  remove(graphic) {
    const holder = holderOf(graphic)
    const document = documentAround(holder?.outerContainer)
    const manager = document && drawingsOf(document)
    if (!holder?.run || graphic.group || !manager) return false
    removeDrawings(manager, [graphic])
    return true
  },

  setWrappingStyle(graphic, name) {
    const [isInline, wrap, isBehind] = choiceOf(wrappings, name) ?? []
    // A new drawing keeps its holder until it is added to a text.
    const holder = holderOf(graphic) ?? (graphic.group ? undefined : runWithoutHistory(() => holderFor(graphic)))
    if (isInline === undefined || wrap === undefined || isBehind === undefined || !holder) return false
    const document = documentAround(holder?.outerContainer)
    if (!isInline && holder.isInline) {
      const { PositionH, PositionV, DistL, DistR } = floatingPlacement(wrap)
      if (!holder.placement.PositionH) anchorFields.PositionH.set(holder, PositionH)
      if (!holder.placement.PositionV) anchorFields.PositionV.set(holder, PositionV)
      anchorFields.DistL.set(holder, DistL)
      anchorFields.DistR.set(holder, DistR)
      if (document) drawingRelativeHeight.set(holder, freshRelativeHeight(document))
    }
    anchorFields.DrawingType.set(holder, isInline ? DrawingType.Inline : DrawingType.Anchor)
    anchorFields.WrapKind.set(holder, wrap)
    anchorFields.BehindDoc.set(holder, isBehind)
    return true
  },

  addBreak(graphic, kind, position) {
    const holder = holderOf(graphic)
    const run = holder?.run
    if (!run || (kind !== 0 && kind !== 1) || (position !== 'before' && position !== 'after')) return false
    const index = run.elements.indexOf(holder)
    const breakElement = new CRunBreak(kind === 0 ? BreakKind.Page : BreakKind.Line)
    addItem(run, position === 'before' ? index : index + 1, breakElement)
    return true
  },
}

/**
 * Replaces a drawing with a copy of a new one. With `takesPlace`, the new drawing gets the position and wrapping of the
 * old one.
 */
export function replaceDrawing(old: GraphicObjectBase, next: GraphicObjectBase, takesPlace: boolean): boolean {
  const holder = holderOf(old)
  const run = holder?.run
  if (!run || old.group) return false
  const source = holderOf(next) ?? holderFor(next)
  const copy = source.copy()
  if (takesPlace) {
    const placement = holder.placement.copy()
    placement.EffectExtent = copy.placement.EffectExtent
    copy.placement = placement.share()
    copy.relativeHeight = holder.relativeHeight
  }
  const index = run.elements.indexOf(holder)
  removeItems(run, index, 1)
  addItem(run, index, copy)
  return true
}

/** Adds a watermark to all pages, in the headers that they show. Returns false if there is no header for it. */
export function setWatermark(document: Document, text: string, isDiagonal: boolean): boolean {
  const manager = drawingsOf(document)
  if (!manager) return false
  const headers = new Map<CHeaderFooterPart, { readonly width: number; readonly height: number }>()
  document.sections.entries.forEach(({ section }, index) => {
    const { x, y, xLimit, yLimit } = section.getContentFrame(0)
    const { first, even } = section.headerReference
    const usual =
      document.sections.findPart(index, 'headerReference', 'default') ?? ownPart(document, section, 'header', 'default')
    // Later sections that show the same header get the watermark of the first one.
    for (const part of [first, even, usual]) {
      if (part && !headers.has(part)) headers.set(part, { width: xLimit - x, height: yLimit - y })
    }
  })
  for (const [header, room] of headers) setWatermarkOfHeader(manager, header, { text, isDiagonal }, room)
  return headers.size > 0
}

/** Returns the selected drawings of a document, without those that the script has removed with their text. */
export function selectedGraphics(document: Document): readonly GraphicObjectBase[] {
  return [...(drawingsOf(document)?.selectedDrawings ?? [])].filter(graphic => {
    const paragraph = holderOf(graphic)?.run?.paragraph
    return paragraph !== undefined && isInDocument(paragraph)
  })
}

/*
 * Saves and restores the background of a document: its colour, its theme colour and a drawing
 * behind the text. The colours become a `CDocumentBackground`, while the drawing stays as bytes in
 * a map beside the document. Writing joins the two again, so a drawing is only saved for the same
 * `Document` object that it was read into.
 */
import { propertyList } from '../../base/records/forms'
import { nested, record } from '../../base/records/records'
import type { Document } from '../../../word/document/document'
import { CDocumentBackground } from '../../../word/document/document-settings'
import { automaticBlack, CDocColor } from '../../../word/text/props/doc-color'
import { rawBytes } from '../stored-fields'
import {
  CThemeColorBlock,
  fillOfBlock,
  storedColor,
  themeColorBlock,
  themeColorOf,
  visibleColor,
} from './color-records'
import type { DocyReadState } from './read-state'
import { BackgroundProperty, BlockRecord } from './record-numbers'
import type { DocySaveContext } from './save-context'

class CStoredBackground extends record({
  Color: nested(CDocColor),
  ThemeColor: nested(CThemeColorBlock),
  /** The drawing behind the text, as bytes. */
  Shape: rawBytes,
}) {}

const storedBackground = propertyList(CStoredBackground, {
  Color: [BackgroundProperty.Color, storedColor],
  ThemeColor: [BackgroundProperty.ThemeColor, themeColorBlock],
  Shape: [BackgroundProperty.Shape, rawBytes],
})

/** Drawings behind the text by document. They are saved unchanged, because they can't be read yet. */
const shapes = new WeakMap<Document, Uint8Array>()

export function writeBackground({ writer, document }: DocySaveContext): void {
  const { Color, Unifill } = document.background ?? {}
  const stored = new CStoredBackground({
    Color: visibleColor(document, Color, Unifill),
    ThemeColor: themeColorOf(Color, Unifill),
    Shape: shapes.get(document),
  })
  // A document with neither colours nor a drawing gets no record at all.
  if (stored.hasAny()) writer.writeValue(BlockRecord.Background, storedBackground, stored)
}

export function readBackground(state: DocyReadState, length: number): void {
  const { stream, document } = state
  const { Color, ThemeColor, Shape } = storedBackground.read(stream, length)
  // An automatic theme colour takes precedence over the plain colour, even if both are stored.
  const background = new CDocumentBackground({
    Color: ThemeColor?.auto ? automaticBlack : Color,
    Unifill: ThemeColor && fillOfBlock(ThemeColor),
  })
  // If the record holds only a drawing, `document.background` keeps its earlier value.
  if (background.hasAny()) document.background = background.share()
  if (!Shape) return
  shapes.set(document, Shape)
  state.hasUnreadDrawings = true
}

/*
 * Builds shapes on test sheets and turns them back into plain values that tests can compare. A new
 * shape gets its parent, body properties and text before one recalculation at the end, so callers
 * receive it with its derived values in place. Tests that change it afterwards have to recalculate
 * it themselves. Results are compared either as text, one line per paragraph, or as the encoded
 * records of all parts.
 */
import { createTextRun } from '../../../../word/text/fields/field-result'
import { runsOf } from '../../../../word/text/paragraph/paragraph-content'
import { getText } from '../../../../word/text/paragraph/paragraph-text'
import { CRunProps } from '../../../../word/text/props/run-props'
import { MemoryStream } from '../../../base/memory-stream'
import { objectRegistry } from '../../../base/object-registry'
import '../../../../word/text/registrations'
import { createDefaultTheme } from '../../format/default-theme'
import { CTextBodyProps } from '../../format/text-body-properties'
import { textBodyFields } from '../../shape-text/shape-text-body'
import type { DrawingParent } from '../drawing-parent'
import { drawingFields } from '../drawing-props'
import { TestPage } from '../drawings.test-model'
import type { GraphicObjectBase } from '../graphic-object-base'
import { Shape } from './shape'
import { CShapeGroup } from './shape-group'
import { addTextContent, createShape, type NewShapeContext } from './shape-factory'

/** Sheet with the default theme, for tests. */
export class TestSheet extends TestPage {
  override drawingParentKind: DrawingParent['drawingParentKind'] = 'sheet'
  readonly colorContext = { theme: createDefaultTheme() }
}

interface TestShape {
  readonly preset?: string
  readonly box?: readonly [x: number, y: number, width: number, height: number]
  readonly body?: ConstructorParameters<typeof CTextBodyProps>[0]
  /** Font size in points. Null means the size from the styles. */
  readonly size?: number | null
  readonly context?: NewShapeContext
}

/** Returns a shape on a sheet. Each line of `text` becomes a paragraph. */
export function shapeWith(
  text: string,
  { preset = 'rect', box = [10, 20, 60, 40], body, size = 12, context }: TestShape = {},
  parent: DrawingParent & Pick<TestSheet, 'colorContext'> = new TestSheet(),
): Shape {
  const [x, y, width, height] = box
  const shape = createShape(preset, { x, y, width, height }, context ?? parent.colorContext)
  drawingFields.deleted.set(shape, false)
  drawingFields.parent.set(shape, parent)
  const { textBody } = shape
  // Only the given properties change, and the others keep the values from the copied ones. Without
  // a text body, the option has no effect.
  if (body && textBody) {
    textBodyFields.bodyPr.set(textBody, Object.assign(textBody.props.bodyPr.copy(), body))
  }
  // An empty string leaves the shape as it was created, whereas passing it on would produce one
  // empty paragraph.
  if (text !== '') setShapeText(shape, text, size)
  shape.recalculate()
  return shape
}

/**
 * Replaces the whole text with one run per paragraph. A line break at the end yields a further
 * empty paragraph, so 'a\n' gives two. The caller has to recalculate the shape.
 */
export function setShapeText(shape: Shape, text: string, size?: number | null): void {
  const content = addTextContent(shape)
  const paragraphs = text.split('\n').map(line => {
    const paragraph = content.createParagraph()
    paragraph.markPr = new CRunProps({ FontSize: size ?? undefined }).share()
    paragraph.fill([createTextRun(line, paragraph.markPr)])
    return paragraph
  })
  // The old paragraphs have to go first. With the new ones already inserted, the count would
  // include them and they would be removed too.
  content.takeOut(0, content.content.length)
  content.putIn(0, paragraphs)
  content.markChanged(0)
}

/**
 * Reverses the splitting done when text is set: paragraph ends contribute nothing themselves, and
 * line breaks are put between paragraphs.
 */
export function textOf(shape: Shape): string {
  return shape
    .getParagraphs()
    .map(paragraph => getText(paragraph, { paragraphSeparator: '' }))
    .join('\n')
}

/** Returns the stored data of drawings, including their members and texts, for comparisons. */
export function bytesOf(drawings: readonly GraphicObjectBase[]): string {
  // Records follow each other in a fixed order: a group before its members, a shape before its
  // text body, then its own text, and each paragraph before its runs. Equal drawings thus give
  // equal strings.
  const stream = new MemoryStream()
  const write = (drawing: GraphicObjectBase): void => {
    drawing.writeRecord(stream)
    if (drawing instanceof CShapeGroup) drawing.spTree.forEach(write)
    if (!(drawing instanceof Shape)) return
    drawing.textBody?.writeRecord(stream)
    if (!drawing.ownText) return
    drawing.ownText.writeRecord(stream)
    for (const paragraph of drawing.getParagraphs()) {
      paragraph.writeRecord(stream)
      for (const run of runsOf(paragraph)) run.writeRecord(stream)
    }
  }
  drawings.forEach(write)
  // Empties what the registry gathered about referenced objects, so that it doesn't carry over
  // into later writing.
  objectRegistry.drainReferencedObjects()
  return stream.toBase64()
}

import { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry } from '../../common/base/object-registry'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { KeptElement } from '../../common/binary/word/kept-records'
import { DrawingContentWriter } from '../../common/binary/drawing/content-writer'
import { mathParaWriter } from '../../common/binary/math/equation-forms'
import { CNvCommonProps } from '../../common/drawing/format/non-visual-properties'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { RunElementKind, type ParagraphItem } from '../text/item-contract'
import { CNoteElement } from '../text/run/note-references'
import type { CRunElement } from '../text/run/run-element'
import { CRunBreak } from '../text/run/simple-elements'
import type { ComparisonOptions } from './comparison-options'

/**
 * Computes signatures of objects. Objects with the same signature are the same, whatever their names and the texts in
 * them. With the option `drawings`, a shape with a text is never the same as one without.
 */
export class ObjectSignatures {
  private readonly options: Pick<ComparisonOptions, 'drawings'>
  /** Known signatures, because a picture can have many megabytes. */
  private readonly known = new WeakMap<object, string>()

  constructor(options: Pick<ComparisonOptions, 'drawings'>) {
    this.options = options
  }

  of(object: CRunElement | ParagraphItem): string {
    if (!(object instanceof CParagraphDrawing) && !('itemKind' in object)) return signOfElement(object)
    const known = this.known.get(object)
    if (known !== undefined) return known
    const sign = 'itemKind' in object ? signOfEquation(object) : signOfDrawing(object, this.options.drawings)
    this.known.set(object, sign)
    return sign
  }
}

function signOfElement(element: CRunElement): string {
  if (element.codePoint !== undefined) return String.fromCodePoint(element.codePoint)
  if (element instanceof KeptElement) return `k${element.type} ${digest(element.body)}`
  if (element instanceof CRunBreak) return `b${element.breakKind}`
  if (element instanceof CNoteElement) return `n${element.kind} ${element.customMark ?? ''}`
  // Files store page numbers as fields.
  if (element.kind === RunElementKind.PageNumber) return 'fPAGE'
  if (element.kind === RunElementKind.PageCount) return 'fNUMPAGES'
  return `e${element.kind}`
}

function signOfEquation(equation: ParagraphItem): string {
  const stream = new MemoryStream()
  const write = mathParaWriter(
    {
      stream,
      writeRunProps(type, props) {
        stream.writeByte(type)
        props.copyWithStyleIds(noStyles).write(stream)
      },
    },
    equation,
  )
  write?.()
  return `q${digest(stream.getData())}`
}

const noStyles: ReadonlyMap<string, string> = new Map()

function signOfDrawing({ graphic }: CParagraphDrawing, marksTexts: boolean): string {
  if (!(graphic instanceof GraphicObjectBase)) return `d${RunElementKind.Drawing}`
  const stream = new MemoryStream()
  runWithoutHistory(() =>
    objectRegistry.withoutRegistration(() => {
      const copy = graphic.copy()
      removeNames(copy, marksTexts)
      new DrawingContentWriter({ mode: 'clipboard' }).writeDrawing(stream, copy)
    }),
  )
  return `d${digest(stream.getData())}`
}

/** Removes the names and texts from a copied drawing. With `marksTexts`, shapes that had a text get a name instead. */
function removeNames(drawing: GraphicObjectBase, marksTexts: boolean): void {
  const props = drawing.props.copy()
  const nonVisual = props.nonVisual.copy()
  const hasText = (props.textBox ?? props.txBody) !== undefined
  nonVisual.cNvPr = new CNvCommonProps({ name: marksTexts && hasText ? 'text' : '' }).share()
  props.nonVisual = nonVisual.share()
  props.textBox = undefined
  props.txBody = undefined
  drawing.props = props.share()
  if (drawing instanceof CShapeGroup) for (const member of drawing.spTree) removeNames(member, marksTexts)
}

/** Returns the length and a hash of the bytes. Bytes with equal results are treated as the same. */
function digest(bytes: Uint8Array): string {
  let [one, other] = [0x811c9dc5, 0x9747b28c]
  for (const byte of bytes) {
    one = Math.imul(one ^ byte, 0x01000193)
    other = Math.imul(other ^ byte, 0x5bd1e995) + 1
  }
  return `${bytes.length} ${one >>> 0} ${other >>> 0}`
}

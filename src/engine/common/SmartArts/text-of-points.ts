import { createTextRun } from '../../word/text/fields/field-result'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { noParagraphProps } from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { getText } from '../../word/text/paragraph/paragraph-text'
import type { Shape } from '../drawing/objects/shape/shape'
import { createShapeText } from '../drawing/objects/shape/shape-copy'
import { CShapeTextBody, CShapeTextBodyProps } from '../drawing/shape-text/shape-text-body'
import type { ChangedData } from './changed-data'
import type { CSmartArtPoint } from './model/data-model'

/** Returns the paragraphs of a point's text. */
export function paragraphsOfPoint({ t }: Readonly<CSmartArtPoint>): readonly CParagraph[] {
  return t?.content?.content.filter(isParagraph) ?? []
}

/** Creates the text of a point. Each line becomes a paragraph. */
export function textOfPoint(text: string): CShapeTextBody {
  const content = createShapeText(container =>
    text.split('\n').map(line => {
      const paragraph = container.createParagraph()
      if (line !== '') paragraph.fill([createTextRun(line)])
      return paragraph
    }),
  )
  return new CShapeTextBody(new CShapeTextBodyProps({ content }))
}

/** Returns the points whose text a shape shows, in order. */
export function pointsShownBy(
  { relations }: Pick<ChangedData, 'relations'>,
  shape: Shape,
): readonly Readonly<CSmartArtPoint>[] {
  return (relations.sources.get(shape.props.modelId ?? '') ?? []).map(({ point }) => point)
}

interface TextChange {
  /** Whether the formatting of the text may have changed too. */
  readonly isFormatted: boolean
  /** Paragraphs whose alignment the user has changed. */
  readonly realigned?: ReadonlySet<CParagraph>
}

/** Writes the text of a shape back to the points that it shows. New paragraphs belong to the point before them. */
export function pushTextToPoints(
  changes: ChangedData,
  shape: Shape,
  { isFormatted, realigned = new Set() }: TextChange,
): void {
  const points = pointsShownBy(changes, shape)
  if (points.length === 0) return
  const paragraphs = shape.getParagraphs()
  const owners = ownersOf(points, paragraphs.map(textOf))
  const isEqual = (a: readonly CParagraph[], b: readonly CParagraph[]): boolean =>
    a.length === b.length && a.every((paragraph, index) => textOf(paragraph) === textOf(b[index]!))
  points.forEach((point, index) => {
    const ownParagraphs = paragraphs.filter((_, paragraphIndex) => owners[paragraphIndex] === index)
    if (!isFormatted && isEqual(ownParagraphs, paragraphsOfPoint(point))) return
    const changed = changes.point(point.modelId)
    if (!changed) return
    changed.t = textBodyOf(ownParagraphs, changed, realigned)
    const isEmpty = ownParagraphs.every(paragraph => textOf(paragraph) === '')
    if (isEmpty !== (point.prSet?.phldr === true)) {
      changes.changeProps(point.modelId, props => (props.phldr = isEmpty || undefined))
    }
  })
}

const textOf = (paragraph: CParagraph): string => getText(paragraph, { paragraphSeparator: '' })

/**
 * Returns the index of the point to which each paragraph belongs. Paragraphs before and after the change stay with
 * their point.
 */
function ownersOf(points: readonly Readonly<CSmartArtPoint>[], texts: readonly string[]): readonly number[] {
  const before = points.flatMap((point, owner) => {
    const ownTexts = paragraphsOfPoint(point).map(paragraph => ({ text: textOf(paragraph), owner }))
    return ownTexts.length > 0 ? ownTexts : [{ text: '', owner }]
  })
  const most = Math.min(before.length, texts.length)
  let start = 0
  while (start < most && before[start]!.text === texts[start]) start++
  let end = 0
  while (end < most - start && before.at(-1 - end)!.text === texts.at(-1 - end)) end++
  return texts.map((_, index) => {
    if (index >= texts.length - end) return before[before.length - texts.length + index]!.owner
    const oldIndex = index < start ? index : Math.min(index, before.length - end - 1)
    return before[Math.max(oldIndex, 0)]!.owner
  })
}

/**
 * Creates the text of a point from paragraphs of a shape. The layout determines the size, indents and position of the
 * text in the shape, so these are not copied. A size or alignment that the user has chosen is copied.
 */
function textBodyOf(
  paragraphs: readonly CParagraph[],
  point: Readonly<CSmartArtPoint>,
  realigned: ReadonlySet<CParagraph>,
): CShapeTextBody {
  const known = paragraphsOfPoint(point)
  const isCustomText = point.prSet?.custT === true
  const content = createShapeText(text =>
    paragraphs.flatMap((paragraph, index) => {
      const copy = paragraph.copy({}, text)
      if (!isParagraph(copy)) return []
      const pr = (known[index] ?? known.at(-1))?.pr ?? noParagraphProps
      copy.pr = realigned.has(paragraph) ? Object.assign(pr.copy(), { Jc: paragraph.pr.Jc }).share() : pr
      copy.markPr = copy.markPr.copyWithOptions({ isCustomText }).share()
      for (const run of runsOf(copy)) run.pr = run.pr.copyWithOptions({ isCustomText }).share()
      return [copy]
    }),
  )
  const props = point.t?.props.copy() ?? new CShapeTextBodyProps()
  props.content = content
  return new CShapeTextBody(props)
}

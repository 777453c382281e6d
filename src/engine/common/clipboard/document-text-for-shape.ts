/** Converts text of a document to text of a shape, and adapts its size to the text there. */
import { runWithoutHistory } from '../base/history/run-without-history'
import { solidFillFromRgb } from '../drawing/format/fills'
import { convertTextToShapeText } from '../drawing/shape-text/text-conversion'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { endRunOf, runsOf } from '../../word/text/paragraph/paragraph-content'
import type { CParagraphProps } from '../../word/text/props/paragraph-props'
import type { CRunProps } from '../../word/text/props/run-props'
import type { CTextRun } from '../../word/text/run/text-run'

/** Returns copies of paragraphs with the formatting that shapes support. */
export function documentTextForShape(paragraphs: readonly CParagraph[]): readonly CParagraph[] {
  return runWithoutHistory(() => {
    const texts = convertTextToShapeText(paragraphs)
    for (const run of texts.flatMap(text => [...runsOf(text)])) run.pr = withFill(run.pr)
    return texts
  })
}

/** Properties with the text colour as a fill, by those of the document. Text of the same appearance shares them. */
const withFills = new WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>()

/** Stores the colour of text as shapes do. */
function withFill(props: Readonly<CRunProps>): Readonly<CRunProps> {
  const { Color: color, Unifill } = props
  if (!color) return props
  let known = withFills.get(props)
  if (!known) {
    const { r = 0, g = 0, b = 0, Auto } = color
    const fill = Unifill ?? (Auto ? undefined : solidFillFromRgb(r, g, b))
    known = Object.assign(props.copy(), { Color: undefined, Unifill: fill }).share()
    withFills.set(props, known)
  }
  return known
}

const emphases = ['Bold', 'BoldCS', 'Italic', 'ItalicCS'] as const

/**
 * Gives text of a document the size that `sizeAt` returns for its paragraphs, and removes the default text style of the
 * document. Larger words stay larger by as many points, smaller words keep their ratio, and lists have room for their
 * markers. Text that is bold or italic because of its style stays so.
 */
export function adoptTextSize(
  paragraphs: readonly CParagraph[],
  sizeAt: (paragraph: CParagraph) => number | undefined,
): void {
  const usual = usualSize(paragraphs)
  const known = new Map<Readonly<CParagraphProps>, AdoptedProps>()
  for (const paragraph of paragraphs) {
    const { pr } = paragraph
    const { FontSize: inherited = usual } = pr.DefaultRunPr ?? {}
    const emphasis = emphases.filter(name => pr.DefaultRunPr?.[name])
    let adopted = known.get(pr)
    if (!adopted) {
      paragraph.pr = Object.assign(pr.copy(), { DefaultRunPr: undefined }).share()
      const size = sizeAt(paragraph) ?? inherited
      known.set(pr, (adopted = { size, props: withRoomForMarker(paragraph.pr, size / inherited) }))
    }
    paragraph.pr = adopted.props
    // In many documents and web pages, every word has a size of its own. Such text doesn't get smaller.
    const isSized = textRunsOf(paragraph).every(run => run.pr.FontSize !== undefined)
    const [before, after] = isSized ? [usual, Math.max(usual, adopted.size)] : [inherited, adopted.size]
    const resized = (size: number): number =>
      size < before ? Math.max(1, Math.round((size / before) * after)) : size + after - before
    for (const run of runsOf(paragraph)) {
      const { FontSize, FontSizeCS } = run.pr
      if (emphasis.length === 0 && FontSize === undefined && FontSizeCS === undefined) continue
      const props = run.pr.copy()
      for (const name of emphasis) props[name] ??= true
      if (FontSize !== undefined) props.FontSize = resized(FontSize)
      if (FontSizeCS !== undefined) props.FontSizeCS = resized(FontSizeCS)
      run.pr = props.share()
    }
  }
}

interface AdoptedProps {
  /** Size of text without a size of its own, in points. */
  readonly size: number
  readonly props: Readonly<CParagraphProps>
}

/** Enlarges the indents in a list together with its text, so that no marker touches the text of its item. */
function withRoomForMarker(props: Readonly<CParagraphProps>, factor: number): Readonly<CParagraphProps> {
  const { Bullet, Ind } = props
  if (!Bullet || factor <= 1) return props
  const { Left = 0, FirstLine = 0 } = Ind
  const wider = Object.assign(Ind.copy(), { Left: Left * factor, FirstLine: FirstLine * factor })
  return Object.assign(props.copy(), { Ind: wider }).share()
}

const textRunsOf = (paragraph: CParagraph): readonly CTextRun[] =>
  [...runsOf(paragraph)].filter(run => !run.isEmpty() && run !== endRunOf(paragraph))

/** Font size of text documents without styles, in points. */
const defaultSize = 10

/** Returns the font size that most letters have, in points, or `defaultSize` if there are no letters. */
function usualSize(paragraphs: readonly CParagraph[]): number {
  const letterCounts = new Map([[defaultSize, 0]])
  for (const paragraph of paragraphs) {
    for (const { pr, elements } of textRunsOf(paragraph)) {
      const size = pr.FontSize ?? paragraph.pr.DefaultRunPr?.FontSize ?? defaultSize
      letterCounts.set(size, (letterCounts.get(size) ?? 0) + elements.length)
    }
  }
  return [...letterCounts].reduce((most, entry) => (entry[1] > most[1] ? entry : most))[0]
}

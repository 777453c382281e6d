/*
 * Turns a paragraph of a text document into HTML for the clipboard: one function returns the CSS
 * of the block, another fills an element with its content. The content goes through a single
 * `ContentWriter`, which walks the runs, links, equations and other containers in order and nests
 * a styled `span` or `a` for each visible piece. Its state about spaces and fields carries over
 * from one run to the next, because HTML collapses spaces across element borders and a field can
 * span several runs. A line has to be closed with `endLine` once its last text is written, since
 * only then is it known that a space ends it.
 */
import { externalAddress } from '../base/links'
import { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { CHyperlinkContainer } from '../../word/text/containers/hyperlink-container'
import { letterBackground, letterColor, shadingColor } from '../../word/text/drawing/text-colors'
import { CFieldChar } from '../../word/text/fields/field-char'
import { CParagraphDrawing } from '../../word/text/floating/paragraph-drawing'
import { BreakKind, RunElementKind, type ParagraphItem } from '../../word/text/item-contract'
import { compiledProps, compiledRunProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import { isTextRun } from '../../word/text/cursor/content-pos'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { isItemParent, runsOf } from '../../word/text/paragraph/paragraph-content'
import { textOfItem } from '../../word/text/paragraph/paragraph-text'
import { LineRule } from '../../word/text/props/indent-spacing'
import { Jc, type CParagraphProps } from '../../word/text/props/paragraph-props'
import { VertAlign, type CRunProps } from '../../word/text/props/run-props'
import { CRunBreak } from '../../word/text/run/simple-elements'
import type { CTextRun } from '../../word/text/run/text-run'
import { asOnPaper } from './colors-on-paper'
import { CopyHtmlElement, equationAttribute } from './copy-html-element'
import { borderDeclarations, colorToCss, cssText, letterCss, points } from './css-text'
import { drawingHtml } from './drawing-html'

/**
 * `Jc.Left` is missing on purpose: the lookup then gives undefined, which suits left-to-right
 * text. Right-to-left text would start at the right by default, so `paragraphCss` sets 'left'
 * there explicitly.
 */
const alignments: ReadonlyMap<Jc | undefined, string> = new Map([
  [Jc.Right, 'right'],
  [Jc.Center, 'center'],
  [Jc.Justify, 'justify'],
  [Jc.Distribute, 'justify'],
])

/** Returns the style of a paragraph. List items have no indent, because the list determines their position. */
export function paragraphCss(paragraph: CParagraph, isListItem = false): string {
  const { ParaPr: props } = compiledProps(paragraph)
  const context = surroundingsOf(paragraph)
  const { Ind, Spacing, Brd, Bidi } = props
  // Lines begin at `Ind.Left`, which is on the right side in right-to-left text.
  const [start, end] = Bidi ? (['margin-right', 'margin-left'] as const) : (['margin-left', 'margin-right'] as const)
  const background = shadingColor(props.Shd, context)
  // Zero and undefined both give undefined, so an indent of 0 isn't written.
  const length = (value: number | undefined): string | undefined => (value ? points(value) : undefined)
  const hasBorders = [Brd.Left, Brd.Right, Brd.Top, Brd.Bottom].some(border => border?.hasLine)
  // Unlike the indents, the margins above and below are given even when they are 0, because
  // browsers add their own margins to paragraphs. If no side has a line, `hasBorders` is false and
  // spreading it adds nothing.
  return cssText({
    'text-align': Bidi && props.Jc === Jc.Left ? 'left' : alignments.get(props.Jc),
    [start]: isListItem ? undefined : length(Ind.Left),
    [end]: length(Ind.Right),
    'text-indent': isListItem ? undefined : length(Ind.FirstLine),
    'margin-top': points(Spacing.Before ?? 0),
    'margin-bottom': points(Spacing.After ?? 0),
    'line-height': lineHeight(props),
    'background-color': background && colorToCss(background),
    direction: Bidi ? 'rtl' : undefined,
    ...(hasBorders && borderDeclarations(Brd, context)),
  })
}

/**
 * `Line` has two meanings: with `Exact` or `AtLeast` it is a length, otherwise a multiple of the
 * normal height. So 1.15 becomes 115%, and 1 gives undefined. CSS has no minimum line height, so
 * both length rules give the same fixed value.
 */
function lineHeight({ Spacing: { Line = 1, LineRule: rule } }: Readonly<CParagraphProps>): string | undefined {
  if (rule === LineRule.Exact || rule === LineRule.AtLeast) return points(Line)
  return Line === 1 ? undefined : `${Math.round(Line * 100)}%`
}

/**
 * Writes the text of a paragraph into its HTML element. `longestPicture` is the largest length of a picture's data, in
 * characters.
 */
export function writeParagraphContent(target: CopyHtmlElement, paragraph: CParagraph, longestPicture?: number): void {
  const writer = new ContentWriter(longestPicture)
  writer.write(target, paragraph.content)
  // Must come before the check for a final break, and after all content, because a space at the
  // very end is still an ordinary one that HTML would hide.
  writer.endLine()
  // The last line break of a paragraph is invisible in HTML, so another one is added.
  if (target.children.length === 0 || endsInBreak(target)) target.append(new CopyHtmlElement('br'))
}

/**
 * Follows only the last children down, because a break is normally nested in the `span` of its
 * run.
 */
function endsInBreak({ name, children }: CopyHtmlElement): boolean {
  const last = children.at(-1)
  return name === 'br' || (last instanceof CopyHtmlElement && endsInBreak(last))
}

/**
 * Each paragraph needs a new writer, because the initial state is that of a line start outside of
 * any field.
 */
class ContentWriter {
  /** For each field around the text, whether the text is part of the field's instruction, which is invisible. */
  private readonly fields: boolean[] = []
  /** Whether HTML would hide a space here, because it is at the beginning of a line or after another space. */
  private isAfterBlank = true
  /** Element whose last child is a space that is visible only if something follows. */
  private endsInBlank: CopyHtmlElement | undefined = undefined
  private readonly longestPicture: number | undefined

  constructor(longestPicture: number | undefined) {
    this.longestPicture = longestPicture
  }

  /**
   * The order of the tests matters: an equation can also be an item parent, so `hasOwnText` is
   * checked first, or its parts would be written as ordinary runs. Other containers leave no
   * element of their own, and items that fit no case are skipped.
   */
  write(target: CopyHtmlElement, items: readonly ParagraphItem[]): void {
    for (const item of items) {
      if (isTextRun(item)) this.writeRun(target, item)
      else if (item instanceof CHyperlinkContainer) this.write(target.append(linkTo(item)), item.content)
      else if (item.hasOwnText) this.writeEquation(target, item)
      else if (isItemParent(item)) this.write(target, item.content)
    }
  }

  endLine(): void {
    const { endsInBlank: { children } = {} } = this
    // Replaces the last child, which is still the pending space because whatever is written later
    // passes through `passBlank` and clears or moves the reference.
    children?.splice(-1, 1, keptBlanks(1))
    this.passBlank(true)
  }

  /**
   * Leaving out `endsInBlank` clears the pending space, as visible content or a kept blank now
   * follows it.
   */
  private passBlank(isBlank: boolean, endsInBlank?: CopyHtmlElement): void {
    this.isAfterBlank = isBlank
    this.endsInBlank = endsInBlank
  }

  private writeText(target: CopyHtmlElement, text: string): void {
    // The group in the pattern makes `split` return the spaces too: 'a  b ' gives 'a', two spaces,
    // 'b', one space and an empty part. A single space between words stays within its part.
    for (const part of text.split(/(^ +| {2,}| +$)/)) {
      if (part === '') continue
      const isBlank = part.trim() === ''
      // A single space after visible text stays ordinary so that lines can wrap there. If one run
      // ends with 'a ' and the next begins with ' b', the first space stays ordinary and the
      // second is kept.
      const isKept = isBlank && (this.isAfterBlank || part.length > 1)
      target.append(isKept ? keptBlanks(part.length) : part)
      this.passBlank(isBlank, isBlank && !isKept ? target : undefined)
    }
  }

  /** Writes the equation as text that looks like its beginning, and from which it can be built up again. */
  private writeEquation(target: CopyHtmlElement, item: ParagraphItem): void {
    const text = textOfItem(item)
    // The look comes from the first run alone; an equation without runs gets no style.
    const [run] = isItemParent(item) ? runsOf(item) : []
    const span = new CopyHtmlElement('span', { style: run && runCss(run), [equationAttribute]: text })
    this.writeText(target.append(span), text)
  }

  private writeRun(target: CopyHtmlElement, run: CTextRun): void {
    const span = new CopyHtmlElement('span', { style: runCss(run) })
    let text = ''
    // Collected text has to be written before any other element is appended, or the order would
    // change. Collecting it also lets `writeText` see neighbouring spaces together.
    const endText = (): void => {
      this.writeText(span, text)
      text = ''
    }
    for (const element of run.elements) {
      if (element instanceof CFieldChar) this.passFieldChar(element)
      // The field character is handled first, so that its effect starts at once. One `true`
      // anywhere hides the text, so the result of a field nested in another field's instruction
      // stays hidden too.
      if (this.fields.includes(true) || element.kind === RunElementKind.InstructionText) continue
      if (element.kind === RunElementKind.Text) {
        text += String.fromCodePoint(element.codePoint ?? 0)
      } else if (element.kind === RunElementKind.Space) {
        text += ' '
      } else if (element.kind === RunElementKind.Tab) {
        endText()
        span.append(new CopyHtmlElement('span', { style: 'mso-tab-count:1' })).append('\u00a0\u00a0\u00a0 ')
        this.passBlank(true)
      } else if (element instanceof CRunBreak) {
        endText()
        // Comes after `endText` and before the `br`, so that a space in front of the break is kept
        // and the next line starts as after a blank.
        this.endLine()
        const isPage = element.breakKind === BreakKind.Page
        span.append(new CopyHtmlElement('br', { style: isPage ? 'page-break-before:always' : undefined }))
      } else if (element instanceof CParagraphDrawing) {
        endText()
        const picture = pictureOf(element, this.longestPicture)
        // A drawing without a picture leaves the state of the spaces as it was, as if it weren't
        // there.
        if (!picture) continue
        span.append(picture)
        this.passBlank(false)
      }
    }
    endText()
    // A run without visible content, such as one inside a field instruction, leaves no empty
    // `span`.
    if (span.children.length > 0) target.append(span)
  }

  /**
   * The stack goes from [true] at 'begin' to [false] at 'separator', when the result becomes
   * visible, and to [] at the end of the field. A separator without an open field changes nothing,
   * because `pop` returns undefined.
   */
  private passFieldChar({ charKind }: CFieldChar): void {
    if (charKind === 'begin') this.fields.push(true)
    else if (this.fields.pop() && charKind === 'separator') this.fields.push(false)
  }
}

function linkTo({ address, anchor, tooltip }: CHyperlinkContainer): CopyHtmlElement {
  // An outside address takes precedence; the anchor within the document is used only if there is
  // none.
  const outside = address === undefined ? undefined : externalAddress(address)
  return new CopyHtmlElement('a', { href: outside ?? (anchor && `#${anchor}`), title: tooltip })
}

/** Returns spaces that HTML neither merges nor removes at the ends of lines. */
function keptBlanks(count: number): CopyHtmlElement {
  const blanks = new CopyHtmlElement('span', { style: 'mso-spacerun:yes' })
  blanks.append('\u00a0'.repeat(count))
  return blanks
}

/** Returns the properties of text in a shape with the colour that the text has on a light slide. */
function legibleOnPaper(props: Readonly<CRunProps>): Readonly<CRunProps> {
  const fill = props.TextFill ?? props.Unifill
  const shown = fill && asOnPaper(fill)
  // An unchanged fill returns the same object without a copy. Otherwise the copy is changed,
  // because the given properties are read-only.
  return shown === fill ? props : Object.assign(props.copy(), { TextFill: shown })
}

function runCss(run: CTextRun): string {
  const props = compiledRunProps(run)
  const context = surroundingsOf(run.paragraph)
  // Compares with `false`, so a run without a paragraph keeps its colour. The background below
  // uses the original properties in both cases.
  const color = letterColor(run.paragraph?.isInDocument === false ? legibleOnPaper(props) : props, context)
  const background = letterBackground(props, context)
  // Baseline, which also stands in for a missing value, gives undefined.
  const scripts = { [VertAlign.SuperScript]: 'super', [VertAlign.SubScript]: 'sub', [VertAlign.Baseline]: undefined }
  return cssText({
    ...letterCss({
      font: props.RFonts.Latin?.Name ?? props.FontFamily?.Name,
      size: props.FontSize,
      isBold: props.Bold,
      isItalic: props.Italic,
      isUnderlined: props.Underline,
      isStruck: props.Strikeout || props.DStrikeout,
    }),
    color: color && colorToCss(color),
    'background-color': background && colorToCss(background),
    'vertical-align': scripts[props.VertAlign ?? VertAlign.Baseline],
    'letter-spacing': props.Spacing ? points(props.Spacing) : undefined,
    'text-transform': props.Caps ? 'uppercase' : undefined,
    'font-variant': props.SmallCaps ? 'small-caps' : undefined,
  })
}

function pictureOf({ graphic, extent }: CParagraphDrawing, longest: number | undefined): CopyHtmlElement | undefined {
  if (!(graphic instanceof GraphicObjectBase)) return undefined
  // Brings the graphic up to date before `drawingHtml` uses it.
  graphic.recalculate()
  return drawingHtml(graphic, extent, longest)
}

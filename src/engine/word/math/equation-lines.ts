import { fontsVersion } from '../../common/libfont/fonts-version'
import type { LinePiece } from '../text/layout/self-laid-item'
import { compiledProps, surroundingsOf } from '../text/paragraph/compiled-props'
import type { CompiledParagraph } from '../text/paragraph/compiled-props'
import { positionTolerance } from '../text/props/text-constants'
import { CRunProps } from '../text/props/run-props'
import type { CEquation } from './equation'
import { MathJustification, OperatorBreak } from './math-kinds'
import type { MathLayout } from './math-layout'
import { compiledMathSettings, type CMathSettings } from './math-settings'
import { CMathElement } from './text/math-elements'
import { mathLength } from './text/math-font'
import { mathTextStyle } from './text/math-metrics'
import { MathPiece, PieceCollector } from './text/math-piece'
import type { CMathSlot } from './slot/math-slot'
import { firstRunOf } from './slot/slot-layout'

/** Input of an equation's last layout, and the position of its lines. */
export interface EquationLayout {
  readonly isInline: boolean
  readonly settings: Readonly<CMathSettings>
  readonly textProps: CompiledParagraph['TextPr']
  readonly fontsVersion: number
  /** Width available for the lines, in mm. */
  readonly width: number
  /** Distance from the left margin to the start of a centred group of lines, in mm. */
  readonly groupStart: number
}

const mostFontArrivals = 10

/** Updates the pieces of the equation, and breaks a displayed equation into lines. */
export function layOutEquation(equation: CEquation, isInline: boolean, width: number): void {
  // Fonts can arrive during the layout if the host reads files synchronously.
  for (let attempt = 0; attempt < mostFontArrivals; attempt++) {
    layOutOnce(equation, isInline, width)
    if (equation.layout?.fontsVersion === fontsVersion()) break
  }
}

function layOutOnce(equation: CEquation, isInline: boolean, width: number): void {
  const { layout: last, root, lineRun, paragraph } = equation
  if (!paragraph) return
  const settings = compiledMathSettings(surroundingsOf(paragraph).mathSettings?.())
  const { TextPr: textProps } = compiledProps(paragraph)
  const version = fontsVersion()
  const measuresAll =
    !last ||
    last.isInline !== isInline ||
    last.settings !== settings ||
    last.textProps !== textProps ||
    last.fontsVersion !== version
  const flags: MathLayout = { isInline, measuresAll, settings, isInFraction: false, isInAnyFraction: false }
  const hasChanged = equation.beginLayout(flags)
  const isOtherWidth = !last || Math.abs(last.width - width) > positionTolerance
  if (!hasChanged && !isOtherWidth) return

  root.prepareLayout(undefined, 0, flags)
  root.measure()
  const collector = new PieceCollector(width, settings.operatorBreak === OperatorBreak.After, lineRun.elements)
  collector.addSlot(root)
  const pieces = collector.end()
  const groupStart = isInline ? 0 : chooseLines(pieces, width, indentOf(settings, width))
  keepFromOtherLines(pieces, root)
  shareGrounds(pieces)
  lineRun.pr = lookOfLine(firstRunOf(root)?.pr ?? lineRun.pr)
  lineRun.setPieces(pieces)
  equation.layout = { isInline, settings, textProps, fontsVersion: version, width, groupStart }
}

/**
 * Largest indent of continued lines, as a part of the text width. In a narrow text, most of each line is left for the
 * equation.
 */
const largestIndent = 1 / 4

function indentOf({ wrapIndent = 0, wrapRight = false }: Readonly<CMathSettings>, width: number): number {
  return wrapRight ? 0 : Math.min(wrapIndent, width * largestIndent)
}

/**
 * Breaks lines before pieces that do not fit. Returns the start of the first line, in mm, at which the widest line is
 * centred.
 */
function chooseLines(pieces: readonly MathPiece[], width: number, indent: number): number {
  let x = 0
  let widest = 0
  pieces.forEach((piece, index) => {
    const before = pieces[index - 1]
    if (before?.endsLine) x = indent
    else if (before && x + piece.width > width + positionTolerance) {
      before.endsLine = true
      x = indent
    }
    x += piece.width
    widest = Math.max(widest, x)
  })
  return Math.max((width - widest) / 2, 0)
}

/**
 * Adds space above and below pieces with objects, which would otherwise touch the lines above and below. Plain letters
 * are lower than a line of text.
 */
function keepFromOtherLines(pieces: readonly MathPiece[], root: CMathSlot): void {
  const run = firstRunOf(root)
  const distance = run ? mathLength('MathLeading', mathTextStyle(run, 0).fontSize) : 0
  for (const piece of pieces) {
    if (piece.objects.length + piece.extras.length === 0) continue
    piece.inlineHeight += distance
    piece.inlineDepth += distance
  }
}

function shareGrounds(pieces: readonly MathPiece[]): void {
  let first = 0
  pieces.forEach((piece, index) => {
    if (!piece.endsLine && index < pieces.length - 1) return
    const row = pieces.slice(first, index + 1)
    const ascent = Math.max(...row.map(({ inlineHeight }) => inlineHeight))
    const ground = { ascent, height: ascent + Math.max(...row.map(({ inlineDepth }) => inlineDepth)) }
    for (const rowPiece of row) rowPiece.ground = ground
    first = index + 1
  })
}

const looks = new WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>()

/**
 * Returns the formatting of the equation's line: the underline, font size and colours in `pr`. The pieces draw
 * everything else.
 */
function lookOfLine(pr: Readonly<CRunProps>): Readonly<CRunProps> {
  let look = looks.get(pr)
  if (!look) {
    const { Underline, FontSize, Color, Unifill, TextFill } = pr
    look = new CRunProps({ Underline, FontSize, Color, Unifill, TextFill }).share()
    looks.set(pr, look)
  }
  return look
}

/**
 * Returns the start of a line of a displayed equation, in mm from the left margin. `free` is the width that the line
 * leaves unused. Returns undefined for an equation in a line of text, which is aligned with that line.
 */
export function lineStartOf(equation: CEquation, piece: LinePiece, free: number): number | undefined {
  const { layout, justification, lineRun } = equation
  if (!layout || layout.isInline) return undefined
  const { settings, groupStart, width } = layout
  const room = Math.max(free, 0)
  const operatorStart = piece instanceof MathPiece ? startBelowOperator(equation, piece.standsBelow, width) : undefined
  if (operatorStart !== undefined) return Math.min(operatorStart, room)
  const isFirst = lineRun.elements[0] === piece
  switch (justification ?? settings.justification) {
    case MathJustification.Left:
      return isFirst ? 0 : Math.min(indentOf(settings, width), room)
    case MathJustification.Right:
      return room
    case MathJustification.Centre:
      return room / 2
    default:
      if (isFirst) return Math.min(groupStart, room)
      return settings.wrapRight ? room : Math.min(groupStart + indentOf(settings, width), room)
  }
}

/**
 * Returns the position of an operator in the first line, in mm from the left margin. `operator` is its number, counted
 * from 1. Undefined if there is no such operator.
 */
function startBelowOperator(equation: CEquation, operator: number, width: number): number | undefined {
  if (operator <= 0) return undefined
  const pieces = equation.lineRun.elements.filter(piece => piece instanceof MathPiece)
  const [first] = pieces
  const line = pieces.slice(0, pieces.findIndex(({ endsLine }) => endsLine) + 1)
  const lineWidth = line.reduce((sum, piece) => sum + piece.width, 0)
  let x = (first && lineStartOf(equation, first, width - lineWidth)) ?? 0
  let count = 0
  for (const { runs, width: pieceWidth } of line) {
    for (const { run, from, to } of runs) {
      for (const element of run.elements.slice(from, to)) {
        if (element instanceof CMathElement && element.canStartLine && ++count === operator) return x + element.x
      }
    }
    x += pieceWidth
  }
  return undefined
}

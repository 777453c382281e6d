import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { recordedFields } from '../../../common/base/records/recorded-fields'
import { bool, enumeration, int32, record } from '../../../common/base/records/records'
import { isTextRun } from '../../text/cursor/content-pos'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { allFonts } from '../../text/props/run-fonts'
import { CRunProps } from '../../text/props/run-props'
import type { CRunElement } from '../../text/run/run-element'
import { CTextRun, registerMathRuns, type MathRunPart } from '../../text/run/text-run'
import { MathDFH } from '../math-dfh'
import { mathFontName } from '../math-kinds'
import { convertToMath, createMathElement } from './math-elements'
import { MathScript, MathStyle } from './math-letter-styles'
import type { MathPiece } from './math-piece'

/** Properties that text has only in an equation. */
export class CMathRunProps extends record({
  /**
   * Manual line break before the run. The new line is aligned with the operator that has this number, counted from 1,
   * in the first line of the equation. It has its usual alignment if the value is 0. Undefined if there is no break.
   */
  brk: int32,
  /** Whether the rows of an equation array are aligned at the run. */
  aln: bool,
  /** Whether the characters have no special meaning when the text is read as a formula. */
  lit: bool,
  /** Whether this is ordinary text, in the font and style of the run. */
  nor: bool,
  scr: enumeration(MathScript),
  /** Undefined for italic. */
  sty: enumeration(MathStyle),
}) {}

const noMathProps = new CMathRunProps().share()

/** Returns the properties for text after the start of a run, to which a line break and an alignment point belong. */
export function propsAfterStart(props: Readonly<CMathRunProps>): Readonly<CMathRunProps> {
  if (!hasPropsOfStart(props)) return props
  return Object.assign(props.copy(), { brk: undefined, aln: undefined }).share()
}

/** Whether some properties belong only to the start of the run. */
export const hasPropsOfStart = ({ brk, aln }: Readonly<CMathRunProps>): boolean =>
  brk !== undefined || aln !== undefined

/** The part of a text run that only runs in equations have. */
export class MathRun implements MathRunPart {
  props: Readonly<CMathRunProps> = noMathProps
  /** Left end of the run, in mm from the left end of `piece`. Set by the layout. */
  x = 0
  /** The equation piece in which the run begins. Set by the layout. */
  piece: MathPiece | undefined = undefined

  copy(hasStart: boolean): MathRun {
    const copy = new MathRun()
    copy.props = hasStart ? this.props : propsAfterStart(this.props)
    return copy
  }

  releaseStart(run: CTextRun): void {
    mathRunFields.brk.set(run, undefined)
    mathRunFields.aln.set(run, undefined)
  }

  createText(codePoint: number): CRunElement | undefined {
    return createMathElement(codePoint)
  }

  convert(element: CRunElement): CRunElement | undefined {
    return convertToMath(element)
  }

  write(stream: MemoryStream): void {
    this.props.write(stream)
  }

  read(stream: BinaryStreamReader): this {
    this.props = new CMathRunProps().read(stream).share()
    return this
  }
}

registerMathRuns(() => new MathRun())

/** Returns the part that only runs in equations have, or undefined for ordinary runs. */
export function mathPartOf({ math }: CTextRun): MathRun | undefined {
  return math instanceof MathRun ? math : undefined
}

export function mathPropsOf(run: CTextRun): Readonly<CMathRunProps> {
  return mathPartOf(run)?.props ?? noMathProps
}

/** Whether a run has no special meaning when text is read as a formula, such as the words in "x if a/b". */
export function isLiteralRun(run: CTextRun): boolean {
  const { nor, lit } = mathPropsOf(run)
  return nor === true || lit === true
}

/** Recorded setters for the properties that text has only in an equation. */
export const mathRunFields = recordedFields(
  CMathRunProps,
  {
    isTarget: object => isTextRun(object) && object.math !== undefined,
    get: mathPropsOf,
    put(run: CTextRun, props: Readonly<CMathRunProps>) {
      const part = mathPartOf(run)
      if (part) part.props = props
    },
    after: run => run.onFormattingChanged(),
  },
  {
    brk: MathDFH.RunBreak,
    aln: MathDFH.RunAlignment,
    lit: MathDFH.RunLiteral,
    nor: MathDFH.RunNormal,
    scr: MathDFH.RunScript,
    sty: MathDFH.RunStyle,
  },
)

/** Formatting of a new run in an equation. */
export const newMathRunProps = new CRunProps({ RFonts: allFonts(mathFontName) }).share()

const inMathFont = new WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>()

/**
 * Adds the font of equations to the formatting of a run that names no font. Otherwise the run would take the font of
 * the surrounding text.
 */
export function withFontOfEquations(pr: Readonly<CRunProps>): Readonly<CRunProps> {
  if (pr.RFonts.hasAny()) return pr
  let changed = inMathFont.get(pr)
  if (!changed) inMathFont.set(pr, (changed = pr.copy().merge(newMathRunProps.copy()).share()))
  return changed
}

/** Returns an empty run for an equation, in the math font. */
export function createMathRun(paragraph?: CParagraph, props: Readonly<CMathRunProps> = noMathProps): CTextRun {
  const run = new CTextRun(paragraph)
  run.pr = newMathRunProps
  const part = new MathRun()
  part.props = props
  run.math = part
  return run
}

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

/** What text has only in an equation. */
export class CMathRunProps extends record({
  /** A line ends before the run. The number is that of the operator in the first line that it stands below, or 0. */
  brk: int32,
  /** The lines of an equation array are aligned at the run. */
  aln: bool,
  /** The characters mean nothing when the text is read as a formula. */
  lit: bool,
  /** Ordinary text, in the font and style that the run has. */
  nor: bool,
  scr: enumeration(MathScript),
  /** Italic when it is unset. */
  sty: enumeration(MathStyle),
}) {}

const noMathProps = new CMathRunProps().share()

/** What makes a text run one of an equation. */
export class MathRun implements MathRunPart {
  props: Readonly<CMathRunProps> = noMathProps
  /** Where the run begins, from the left end of a piece of its equation, in mm. Layout sets both. */
  x = 0
  piece: MathPiece | undefined = undefined

  copy(): MathRun {
    const copy = new MathRun()
    copy.props = this.props
    return copy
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

/** The part that runs of equations have; undefined for ordinary ones. */
export function mathPartOf({ math }: CTextRun): MathRun | undefined {
  return math instanceof MathRun ? math : undefined
}

export function mathPropsOf(run: CTextRun): Readonly<CMathRunProps> {
  return mathPartOf(run)?.props ?? noMathProps
}

/** The recorded setters of what a run has only in an equation. */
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

/** The formatting of a run that nobody has formatted. */
export const newMathRunProps = new CRunProps({ RFonts: allFonts(mathFontName) }).share()

const inMathFont = new WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>()

/** Runs of an equation that name no font have that of equations, and not that of the text around. */
export function withFontOfEquations(pr: Readonly<CRunProps>): Readonly<CRunProps> {
  if (pr.RFonts.hasAny()) return pr
  let changed = inMathFont.get(pr)
  if (!changed) inMathFont.set(pr, (changed = pr.copy().merge(newMathRunProps.copy()).share()))
  return changed
}

/** An empty run for an equation, in the math font. */
export function createMathRun(paragraph?: CParagraph, props: Readonly<CMathRunProps> = noMathProps): CTextRun {
  const run = new CTextRun(paragraph)
  run.pr = newMathRunProps
  const part = new MathRun()
  part.props = props
  run.math = part
  return run
}

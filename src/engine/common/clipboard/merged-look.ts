import { sharedRunProps } from '../../word/text/paragraph/compile-formatting'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { CRunFonts } from '../../word/text/props/run-fonts'
import type { CRunProps } from '../../word/text/props/run-props'
import { noRunProps } from '../../word/text/run/recorded-run-props'

/**
 * Returns a function that adds `around` to properties. Text of the same appearance gets the same object, so that the
 * layout compiles the formatting of a long table only once.
 */
export function mergerWith<
  Props extends { copy(): Props; merge(other: Readonly<Props>): Props; share(): Readonly<Props> },
>(around: Readonly<Props> | undefined, keepsOwn: boolean): (props: Readonly<Props>) => Readonly<Props> {
  const known = new Map<Readonly<Props>, Readonly<Props>>()
  return props => {
    if (!around) return props
    let merged = known.get(props)
    if (!merged) {
      merged = (keepsOwn ? around.copy().merge(props) : props.copy().merge(around)).share()
      known.set(props, merged)
    }
    return merged
  }
}

/** Returns the properties without fonts and font sizes, so that text gets those of the place where it is pasted. */
export function withoutFonts(props: Readonly<CRunProps>): Readonly<CRunProps> {
  const noFonts = { RFonts: new CRunFonts(), FontFamily: undefined, FontSize: undefined, FontSizeCS: undefined }
  return sharedRunProps(Object.assign(props.copy(), noFonts))
}

/**
 * Replaces the fonts and font sizes of a pasted paragraph in a shape by those of the text there, and adds the other
 * formatting in `around`.
 */
export function adoptLook(paragraph: CParagraph, around: Readonly<CRunProps> = noRunProps): void {
  const { pr, markPr } = paragraph
  const merged = (props: Readonly<CRunProps>): CRunProps => withoutFonts(props).copy().merge(around)
  if (pr.DefaultRunPr) {
    paragraph.pr = Object.assign(pr.copy(), { DefaultRunPr: withoutFonts(pr.DefaultRunPr) }).share()
  }
  paragraph.markPr = sharedRunProps(merged(markPr))
  for (const run of runsOf(paragraph)) {
    const props = merged(run.pr)
    // Other fonts lack the signs of equations.
    if (run.math) props.RFonts = run.pr.RFonts
    run.pr = sharedRunProps(props)
  }
}

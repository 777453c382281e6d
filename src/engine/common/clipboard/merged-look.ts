import type { CSelectedFragment } from '../../word/blocks/selected-fragment'
import { sharedRunProps } from '../../word/text/paragraph/compile-formatting'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { CRunFonts } from '../../word/text/props/run-fonts'
import type { CRunProps } from '../../word/text/props/run-props'
import type { CTextRun } from '../../word/text/run/text-run'
import type { PlainTextLook } from './plain-text'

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

/** Removes the fonts and font sizes of a pasted paragraph in a shape, so that it gets those of the text there. */
export function removeFonts(paragraph: CParagraph): void {
  const { pr, markPr } = paragraph
  if (pr.DefaultRunPr) {
    paragraph.pr = Object.assign(pr.copy(), { DefaultRunPr: withoutFonts(pr.DefaultRunPr) }).share()
  }
  paragraph.markPr = withoutFonts(markPr)
  for (const run of runsOf(paragraph)) setLook(run, withoutFonts(run.pr))
}

/**
 * Gives pasted text the formatting of the surrounding text. Where both set a property, `keepsOwn` decides whether that
 * of the pasted text stays. `fragment` is changed directly, so it must not be part of a document yet.
 */
export function mergeFormatting(
  fragment: CSelectedFragment,
  { paragraph: around, run: ofText }: PlainTextLook,
  keepsOwn = false,
): void {
  const paragraphProps = mergerWith(around, keepsOwn)
  const runProps = mergerWith(ofText, keepsOwn)
  for (const paragraph of fragment.getParagraphs()) {
    paragraph.pr = paragraphProps(paragraph.pr)
    for (const run of runsOf(paragraph)) setLook(run, runProps(run.pr))
    paragraph.markPr = runProps(paragraph.markPr)
  }
}

/** Sets the formatting of a run. Equations keep their font, because others lack their signs. */
function setLook(run: CTextRun, look: Readonly<CRunProps>): void {
  run.pr = run.math ? Object.assign(look.copy(), { RFonts: run.pr.RFonts }).share() : look
}

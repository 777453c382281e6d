import { FontSlot } from '../../common/libfont/font-types'
import { RunElementKind } from '../text/item-contract'
import { fontSlotOf, fontSlotRule } from '../text/props/font-slot'
import type { CRunProps } from '../text/props/run-props'
import type { CTextRun } from '../text/run/text-run'

const ofComplexScripts = new WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>()

/**
 * Returns the properties as the letters from a position of a run on show them. Letters of complex scripts such as
 * Arabic have a font size, bold and italics of their own. Equal properties give the same record.
 */
export function shownLook(props: Readonly<CRunProps>, run: CTextRun, position: number): Readonly<CRunProps> {
  const isLetter = ({ kind }: { readonly kind: number }): boolean => kind === RunElementKind.Text
  const letter = run.elements.find((element, i) => i >= position && isLetter(element)) ?? run.elements.find(isLetter)
  const isComplex = letter ? fontSlotOf(letter.codePoint ?? 0, fontSlotRule(props)) === FontSlot.CS : props.CS === true
  if (!isComplex) return props
  let shown = ofComplexScripts.get(props)
  if (!shown) {
    const { BoldCS: Bold, ItalicCS: Italic, FontSizeCS: FontSize } = props
    shown = Object.assign(props.copy(), { Bold, Italic, FontSize }).share()
    ofComplexScripts.set(props, shown)
  }
  return shown
}

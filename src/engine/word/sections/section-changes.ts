/*
 * Defines the setters through which a section's settings, margins, headers and footers are
 * changed, each tied to its own SectionDFH number. The setters read and write the section through
 * small get and put functions, and callbacks then tell the section's document what kind of change
 * it was. Margin changes go through the same setters, after a check that skips differences too
 * small to matter.
 */
import { ofClass } from '../../common/base/history/zyl-dfh'
import type { RegisteredObject } from '../../common/base/object-registry'
import { recordedFields, recordedValue, type RecordedField } from '../../common/base/records/recorded-fields'
import { reference } from '../../common/base/records/records'
import { CHeaderFooterPart } from './header-footer-part'
import { SectionDFH } from './section-dfh'
import type { CSectionProps, HeaderFooterSlots } from './section-props'
import { CPageMargins, CSectionSettings } from './section-settings'

const isTarget = ofClass(SectionDFH.Section)
/**
 * The callbacks do nothing for a section that has no document.
 */
const after = (section: CSectionProps): void => section.document?.onSectionChanged(section)
const headersFollow = (section: CSectionProps): void => section.document?.onHeadersChanged()
const numbersFollow = (section: CSectionProps): void => section.document?.onPageNumbersChanged()

export const sectionFields = recordedFields(
  CSectionSettings,
  {
    isTarget,
    get: (section: CSectionProps): Readonly<CSectionSettings> => section.settings,
    // Replaces the whole settings object instead of changing it in place.
    put(section, settings: Readonly<CSectionSettings>) {
      section.settings = settings
    },
    after,
  },
  {
    type: SectionDFH.Type,
    pgSz: SectionDFH.PageSize,
    pgMar: SectionDFH.Margins,
    pgBorders: SectionDFH.PageBorders,
    pgNumType: [SectionDFH.PageNumbering, numbersFollow],
    titlePg: [SectionDFH.TitlePage, headersFollow],
    rtlGutter: SectionDFH.RtlGutter,
    cols: SectionDFH.Columns,
    footnotePr: SectionDFH.FootnoteSettings,
    endnotePr: SectionDFH.EndnoteSettings,
    lnNumType: SectionDFH.LineNumbering,
  },
)

/**
 * Changes the margins of a section, in mm. Sides that aren't given keep their margin. Does nothing if no margin would
 * change by more than 0.001 mm.
 */
export function setPageMargins(
  section: CSectionProps,
  newMargins: { readonly left?: number; readonly top?: number; readonly right?: number; readonly bottom?: number },
): void {
  // Defaults fill in the sides that the section doesn't state, so the comparison has a number for
  // each side.
  const margins = new CPageMargins().setDefaults().merge(section.settings.pgMar)
  // With a left margin of 30, a new value of 30.0005 differs by only 0.0005 and records nothing,
  // while 30.01 does.
  const isChanged = pageSides.some(
    side => Math.abs((newMargins[side] ?? margins[side] ?? 0) - (margins[side] ?? 0)) > 0.001,
  )
  // The margins are set as one value, so a call that gives only the left side still passes on the
  // other sides and the gutter.
  if (isChanged) sectionFields.pgMar.set(section, margins.merge(new CPageMargins({ ...newMargins })))
}

const pageSides = ['left', 'top', 'right', 'bottom'] as const

function slot(
  number: number,
  side: 'headerReference' | 'footerReference',
  name: keyof HeaderFooterSlots,
): RecordedField<CSectionProps, CHeaderFooterPart | undefined> {
  // The class is looked up only when an object is checked, not while this module loads.
  const isPart = (object: RegisteredObject): object is CHeaderFooterPart => object instanceof CHeaderFooterPart
  return recordedValue(number, reference(isPart), {
    isTarget,
    get: (section: CSectionProps) => section[side][name],
    put(section, part: CHeaderFooterPart | undefined) {
      // A part that already has a manager keeps it. Undefined empties the slot.
      if (part) part.manager ??= section.document?.headersFooters
      section[side][name] = part
    },
    after: headersFollow,
  })
}

/** Recorded setters for the headers of a section. */
export const headerSlots = {
  first: slot(SectionDFH.HeaderFirst, 'headerReference', 'first'),
  default: slot(SectionDFH.HeaderDefault, 'headerReference', 'default'),
  even: slot(SectionDFH.HeaderEven, 'headerReference', 'even'),
}

/** Recorded setters for the footers of a section. */
export const footerSlots = {
  first: slot(SectionDFH.FooterFirst, 'footerReference', 'first'),
  default: slot(SectionDFH.FooterDefault, 'footerReference', 'default'),
  even: slot(SectionDFH.FooterEven, 'footerReference', 'even'),
}

import { fitColumns } from '../../sections/section-columns'
import { sectionFields, setPageMargins } from '../../sections/section-changes'
import { CPageMargins, CPageSize, PageOrientation, type CSectionColumns } from '../../sections/section-settings'
import type { Document } from '../document'
import { settingFields } from '../document-settings'
import { currentSection } from './current-section'

/** What screens give; what is missing stays. Lengths are in mm. */
export interface PageSetup {
  readonly width?: number
  readonly height?: number
  readonly orientation?: PageOrientation
  readonly left?: number
  readonly top?: number
  readonly right?: number
  readonly bottom?: number
  readonly header?: number
  readonly footer?: number
  readonly gutter?: number
  readonly isGutterOnRight?: boolean
  /** These two hold for the whole document. */
  readonly mirrorMargins?: boolean
  readonly gutterAtTop?: boolean
}

/** Changes the pages of the current section. */
export function applyPageSetup(document: Document, setup: PageSetup): void {
  const section = currentSection(document)
  const size = new CPageSize().setDefaults().merge(section.settings.pgSz)
  const { width = size.w, height = size.h, orientation, isGutterOnRight } = setup
  const isSizeGiven = setup.width !== undefined || setup.height !== undefined
  const next = new CPageSize({ w: width, h: height, orient: orientation ?? size.orient })
  if (!isSizeGiven && orientation !== undefined && !isTurnedAs(orientation, size)) {
    next.w = size.h
    next.h = size.w
  }
  if (!next.isEqual(size)) sectionFields.pgSz.set(section, next)
  setPageMargins(section, pick(setup, ['left', 'top', 'right', 'bottom']))
  const distances = new CPageMargins(pick(setup, ['header', 'footer', 'gutter']))
  if (distances.hasAny()) {
    const margins = new CPageMargins().setDefaults().merge(section.settings.pgMar)
    const changed = margins.copy().merge(distances)
    if (!changed.isEqual(margins)) sectionFields.pgMar.set(section, changed)
  }
  if (isGutterOnRight !== undefined && isGutterOnRight !== (section.settings.rtlGutter ?? false)) {
    sectionFields.rtlGutter.set(section, isGutterOnRight)
  }
  for (const name of ['mirrorMargins', 'gutterAtTop'] as const) {
    const isOn = setup[name]
    if (isOn !== undefined && isOn !== document[name]) settingFields[name].set(document, isOn)
  }
}

function pick<Name extends keyof PageSetup>(setup: PageSetup, names: readonly Name[]): Pick<PageSetup, Name> {
  const found: Partial<Pick<PageSetup, Name>> = {}
  for (const name of names) if (setup[name] !== undefined) found[name] = setup[name]
  return found as Pick<PageSetup, Name>
}

function isTurnedAs(orientation: PageOrientation, { w = 0, h = 0 }: Readonly<CPageSize>): boolean {
  return orientation === PageOrientation.Landscape ? w >= h : w <= h
}

/** The line between columns stays as it is where nothing is said of it. */
export function setSectionColumns(document: Document, columns: Readonly<CSectionColumns>): void {
  const section = currentSection(document)
  const fitted = fitColumns(columns, section.getTextWidth())
  fitted.sep ??= section.settings.cols.sep
  if (!fitted.isEqual(section.settings.cols)) sectionFields.cols.set(section, fitted)
}

/** The number of the section's first page; below 0, the numbers of the section before go on. */
export function setStartNumber(document: Document, start: number): void {
  const section = currentSection(document)
  const numbering = section.settings.pgNumType.copy()
  numbering.start = Math.max(start, -1)
  if (!numbering.isEqual(section.settings.pgNumType)) sectionFields.pgNumType.set(section, numbering)
}

import { millimetresPerPoint } from '../../../common/base/constants/units'
import { fitColumns } from '../../sections/section-columns'
import { sectionFields, setPageMargins } from '../../sections/section-changes'
import {
  CPageMargins,
  CPageSize,
  CSectionColumn,
  PageOrientation,
  type CSectionColumns,
} from '../../sections/section-settings'
import type { Document } from '../document'
import { settingFields } from '../document-settings'
import { currentSection } from './current-section'
import { followShownPart } from './header-footer-commands'

const lengths = ['width', 'height', 'left', 'top', 'right', 'bottom', 'header', 'footer', 'gutter'] as const

/** Page settings from the interface. Undefined fields remain unchanged. Lengths are in mm. */
export interface PageSetup extends Readonly<Partial<Record<(typeof lengths)[number], number>>> {
  readonly orientation?: PageOrientation
  readonly isGutterOnRight?: boolean
  /** Applies to the whole document. */
  readonly mirrorMargins?: boolean
  /** Applies to the whole document. */
  readonly gutterAtTop?: boolean
}

/**
 * Rounds a length in mm to twentieths of a point, as files store it, so that lines are the same after the document is
 * opened again.
 */
function storable(length: number): number {
  return Math.round(length / twip) * twip
}

const twip = millimetresPerPoint / 20

/** Changes the page settings of the current section. */
export function applyPageSetup(document: Document, changes: PageSetup): void {
  const setup = { ...changes }
  for (const name of lengths) if (setup[name] !== undefined) setup[name] = storable(setup[name])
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

/** Changes the columns of the current section. The line between them remains unchanged if `sep` is undefined. */
export function setSectionColumns(document: Document, columns: Readonly<CSectionColumns>): void {
  const section = currentSection(document)
  const fitted = fitColumns(columns, section.getTextWidth())
  fitted.sep ??= section.settings.cols.sep
  if (fitted.space !== undefined) fitted.space = storable(fitted.space)
  fitted.cols = fitted.cols?.map(
    ({ w = 0, space = 0 }) => new CSectionColumn({ w: storable(w), space: storable(space) }),
  )
  if (!fitted.isEqual(section.settings.cols)) sectionFields.cols.set(section, fitted)
}

/**
 * Sets the number of the section's first page. With a negative number, the section continues the numbers of the
 * previous one.
 */
export function setStartNumber(document: Document, start: number): void {
  const section = currentSection(document)
  const numbering = section.settings.pgNumType.copy()
  numbering.start = Math.max(start, -1)
  if (numbering.isEqual(section.settings.pgNumType)) return
  sectionFields.pgNumType.set(section, numbering)
  followShownPart(document)
}

/** Ready-made texts for headers and footers, with the field codes that the editor shows. */
import { translate } from '../../../common/base/translate'
import type { HeaderFooterPortion } from '../../model/page/header-footer-text'
import { fieldCode, fieldValue, type PageFacts } from './header-footer-fields'
import { portionsOfText } from './shown-header-text'

/** Texts of the left, middle and right section. "" leaves a section empty. */
export type HeaderFooterPreset = readonly [left: string, center: string, right: string]

interface PresetNames {
  readonly user: string
  /** Title of the document, or "" if it has none. */
  readonly title: string
}

export function headerFooterPresets(
  { user, title }: PresetNames,
  { isList = false } = {},
): readonly HeaderFooterPreset[] {
  const [confidential, pageOf] = [translate('Confidential'), translate('Page %1 of %2')]
  const [tab, date, file] = [fieldCode('tabName'), fieldCode('date'), fieldCode('fileName')]
  const pageText = `${translate('Page')} ${fieldCode('pageNumber')}`
  // The number of pages isn't known while the list is shown.
  const count = isList ? '?' : fieldCode('pageCount')
  return [
    ['', '', ''],
    ['', pageText, ''],
    ['', pageOf.replace('%1', fieldCode('pageNumber')).replace('%2', count), ''],
    ['', tab, ''],
    [confidential, date, pageText],
    ['', file, ''],
    ['', tab, pageText],
    [tab, confidential, pageText],
    ['', file, pageText],
    ['', pageText, tab],
    ['', pageText, title],
    ['', pageText, file],
    [user, pageText, date],
    ['', `${translate('Prepared by ')}${user} ${date}`, pageText],
  ]
}

/** Returns the texts for the list of presets. */
export function presetDisplayTexts(names: PresetNames, facts: Pick<PageFacts, 'sheet' | 'title'>): readonly string[] {
  const pageFacts: PageFacts = { ...facts, pageIndex: 0, sheetPageIndex: 0, pageCount: 1 }
  const valueOf = (portion: HeaderFooterPortion): string => fieldValue(portion, pageFacts)
  return headerFooterPresets(names, { isList: true }).map(sections => {
    const texts = sections.filter(text => text !== '').map(text => portionsOfText(text).map(valueOf).join(''))
    return texts.length > 0 ? texts.join(', ') : translate('None')
  })
}

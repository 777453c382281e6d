import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { translate } from '../../common/base/translate'
import { selectedMarkers } from '../blocks/container-selection'
import { parseLevelText } from '../text/numbering/level-text'
import { CListDefinition, CListDefinitionProps, listKeyText } from '../text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../text/numbering/list-instance'
import { CListLevel, Suff } from '../text/numbering/list-level'
import { NumberingFormat } from '../text/numbering/numbering-format'
import { enterList } from '../text/paragraph/paragraph-setters'
import { removeFromList } from '../text/paragraph/paragraph-style'
import { CParagraphIndent } from '../text/props/indent-spacing'
import { levelIndexes } from '../text/props/levels'
import { listRef } from '../text/props/list-ref'
import { CParagraphProps } from '../text/props/paragraph-props'
import type { Document } from './document'
import { findListAround, isHeading } from './list-around'
import { listPresets } from './list-preset-names'
import { getSelectedParagraphs } from './document-selection'
import { currentText } from './position-types'

const { bullet, decimal, none, lowerLetter, upperLetter, lowerRoman, upperRoman } = NumberingFormat

/** Additional indent of each level, in mm. */
const indentStep = 12.7
const hanging = 6.35

const firstNumbers: ReadonlyMap<string, NumberingFormat> = new Map([
  ['1', decimal],
  ['a', lowerLetter],
  ['A', upperLetter],
  ['i', lowerRoman],
  ['I', upperRoman],
])
const lowerBullets = ['◦', '▪', '•']
const lowerNumbers = [lowerLetter, lowerRoman, decimal]

const headingPreset = 'Chapter'
const countingPreset = '1.1.'
/** Additional space for each further number in "1.1.", in mm. */
const furtherNumber = 3.2

/** Number format and text of a level. "%1" to "%9" in the text stand for the numbers. */
type LevelLook = readonly [format: NumberingFormat, text: string]

/**
 * Returns the format of a level of a list. `preset` is a bullet such as "•", or a number such as "1.", "a)" or "I.";
 * lower levels then have different kinds. `first` is the level for which the preset itself is used. "1.1." shows the
 * numbers of all levels. "Chapter" is for headings, and only its first level has a number.
 */
function levelLook(preset: string, level: number, first: number): LevelLook {
  if (preset === headingPreset) return level === 0 ? [decimal, `${translate('Chapter')} %1`] : [none, '']
  if (preset === countingPreset)
    return [
      decimal,
      levelIndexes
        .slice(0, level + 1)
        .map(index => `%${index + 1}.`)
        .join(''),
    ]
  const format = firstNumbers.get(preset[0] ?? '')
  const depth = level - first
  if (format === undefined || preset.length < 2) {
    return [bullet, depth <= 0 ? preset : (lowerBullets[(depth - 1) % lowerBullets.length] ?? preset)]
  }
  const levelFormat = depth <= 0 ? format : (lowerNumbers[(depth - 1) % lowerNumbers.length] ?? decimal)
  return [levelFormat, `%${level + 1}${preset[1]}`]
}

function levelIndent(preset: string, level: number): CParagraphIndent {
  if (preset === headingPreset) return new CParagraphIndent({ Left: 0, FirstLine: 0 })
  if (preset !== countingPreset) return new CParagraphIndent({ Left: indentStep * (level + 1), FirstLine: -hanging })
  const numbers = hanging + furtherNumber * level
  return new CParagraphIndent({ Left: hanging * (level + 1) + numbers, FirstLine: -numbers })
}

export function createListDefinition(preset: string, first = 0): CListDefinition {
  const Levels = levelIndexes.map(level => {
    const [Format, text] = levelLook(preset, level, first)
    return new CListLevel({
      Format,
      Suff: preset === headingPreset ? Suff.Space : Suff.Tab,
      LvlText: parseLevelText(text, level),
      ParaPr: new CParagraphProps({ Ind: levelIndent(preset, level) }),
    })
  })
  return new CListDefinition(new CListDefinitionProps({ Levels }))
}

/**
 * Puts the selected paragraphs into a list, and continues a matching list around them. An empty preset removes them
 * from their lists.
 */
export function setList(document: Document, preset: string): void {
  const markers = selectedMarkers(currentText(document))
  const paragraphs = markers?.paragraphs ?? getSelectedParagraphs(document)
  if (preset === '') {
    paragraphs.forEach(removeFromList)
    return
  }
  const { numbering } = document
  const paragraph = markers?.current ?? paragraphs[0]
  // The chosen format is used at the level of the current paragraph, so that the user sees it.
  const definition = createListDefinition(preset, paragraph?.numPr?.Lvl ?? 0)
  let list = paragraph && findListAround(document, paragraph, definition, isHeading(paragraph))
  if (!list) {
    list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    numbering.add(definition)
    numbering.add(list)
  }
  const { id } = list
  for (const listItem of paragraphs) enterList(listItem, listRef(id, listItem.numPr?.Lvl ?? 0))
}

/** Presets by the level at which they begin, and then by the text of `listKeyText`. */
const presetKeys = new Map<number, ReadonlyMap<string, string>>()

function presetsByKey(first: number): ReadonlyMap<string, string> {
  const known = presetKeys.get(first)
  if (known) return known
  const presets = objectRegistry.withoutRegistration(() =>
    runWithoutHistory(
      () =>
        new Map(
          Object.values(listPresets)
            .flat()
            .map(name => [listKeyText(createListDefinition(name, first)), name]),
        ),
    ),
  )
  presetKeys.set(first, presets)
  return presets
}

/**
 * Returns the preset of the lists that all selected paragraphs are in. Returns "" outside lists, and undefined if no
 * preset matches or the lists look different.
 */
export function findListPreset(document: Document): string | undefined {
  const references = getSelectedParagraphs(document).map(({ numPr }) => numPr)
  const definitions = new Set(references.map(reference => document.numbering.findList(reference)?.definition))
  const keys = new Set(Array.from(definitions, definition => definition && listKeyText(definition)))
  if (keys.size > 1) return undefined
  const [key] = keys
  if (key === undefined) return ''
  return presetsByKey(references[0]?.Lvl ?? 0).get(key) ?? presetsByKey(0).get(key)
}

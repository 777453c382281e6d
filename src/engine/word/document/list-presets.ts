import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { translate } from '../../common/base/translate'
import { visitMeant } from '../blocks/container-selection'
import { parseLevelText } from '../text/numbering/level-text'
import { CListDefinition, CListDefinitionProps, listKeyText } from '../text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../text/numbering/list-instance'
import { CListLevel, Suff } from '../text/numbering/list-level'
import { NumberingFormat } from '../text/numbering/numbering-format'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { setListRef } from '../text/paragraph/paragraph-setters'
import { removeFromList } from '../text/paragraph/paragraph-style'
import { CParagraphIndent } from '../text/props/indent-spacing'
import { levelIndexes } from '../text/props/levels'
import { listRef } from '../text/props/list-ref'
import { CParagraphProps } from '../text/props/paragraph-props'
import type { Document } from './document'
import { listPresets } from './list-preset-names'
import { getSelectedParagraphs } from './document-selection'
import { currentText } from './position-types'

const { bullet, decimal, none, lowerLetter, upperLetter, lowerRoman, upperRoman } = NumberingFormat

/** In mm, for each level. */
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

/** How a level is written: its format, and its text with %1 to %9 for the numbers. */
type LevelLook = readonly [format: NumberingFormat, text: string]

/**
 * The levels of a list that begins like this: "•" and other signs, "1.", "a)", "I." and so on; "1.1." counts through all levels,
 * "1) a)" has another kind of number at each; "Chapter" is for headings, of which only the first level has a number.
 */
function levelLook(preset: string, level: number): LevelLook {
  if (preset === headingPreset) return level === 0 ? [decimal, `${translate('Chapter')} %1`] : [none, '']
  if (preset === '1.1.')
    return [
      decimal,
      levelIndexes
        .slice(0, level + 1)
        .map(index => `%${index + 1}.`)
        .join(''),
    ]
  const format = firstNumbers.get(preset[0] ?? '')
  if (format === undefined || preset.length < 2) {
    return [bullet, level === 0 ? preset : (lowerBullets[(level - 1) % lowerBullets.length] ?? preset)]
  }
  const own = level === 0 ? format : (lowerNumbers[(level - 1) % lowerNumbers.length] ?? decimal)
  return [own, `%${level + 1}${preset[1]}`]
}

export function createListDefinition(preset: string): CListDefinition {
  const Levels = levelIndexes.map(level => {
    const [Format, text] = levelLook(preset, level)
    const isOfHeadings = preset === headingPreset
    const Ind = new CParagraphIndent(
      isOfHeadings ? { Left: 0, FirstLine: 0 } : { Left: indentStep * (level + 1), FirstLine: -hanging },
    )
    return new CListLevel({
      Format,
      Suff: isOfHeadings ? Suff.Space : Suff.Tab,
      LvlText: parseLevelText(text, level),
      ParaPr: new CParagraphProps({ Ind }),
    })
  })
  return new CListDefinition(new CListDefinitionProps({ Levels }))
}

/** Puts the selected paragraphs into a list that begins like `preset`; an empty one takes them out. A list above is continued. */
export function setList(document: Document, preset: string): void {
  const text = currentText(document)
  if (preset === '') {
    visitMeant(text, removeFromList)
    return
  }
  const { numbering } = document
  const definition = createListDefinition(preset)
  const above = getSelectedParagraphs(document)[0]?.previous
  const known = isParagraph(above) ? numbering.findList(above.numPr) : undefined
  const goesOn = known?.definition && listKeyText(known.definition) === listKeyText(definition)
  let list = goesOn ? known : undefined
  if (!list) {
    list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    numbering.add(definition)
    numbering.add(list)
  }
  const { id } = list
  visitMeant(text, paragraph => setListRef(paragraph, listRef(id, paragraph.numPr?.Lvl ?? 0)))
}

let presetKeys: ReadonlyMap<string, string> | undefined

/** The preset that looks like the list of the paragraph at the cursor; empty outside of lists, undefined for another one. */
export function findListPreset(document: Document): string | undefined {
  const { numbering } = document
  const definition = numbering.findList(getSelectedParagraphs(document)[0]?.numPr)?.definition
  if (!definition) return ''
  presetKeys ??= objectRegistry.withoutRegistration(() =>
    runWithoutHistory(
      () =>
        new Map(
          Object.values(listPresets).flatMap(row => row.map(name => [listKeyText(createListDefinition(name)), name])),
        ),
    ),
  )
  return presetKeys.get(listKeyText(definition))
}

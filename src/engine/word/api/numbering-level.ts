/*
 * Lets scripts change the levels of a list and create new lists. An object refers to a list and an
 * index rather than to the level itself, so each change starts from the level's current settings.
 * The setters translate names into number formats and level texts, and all of them store the
 * result through one shared method. New lists are built together with their definition and added
 * to the document's numbering.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { createListDefinition } from '../document/list-presets'
import type { Document } from '../document/document'
import { parseLevelText } from '../text/numbering/level-text'
import { CListInstance, CListInstanceProps } from '../text/numbering/list-instance'
import type { CListLevel } from '../text/numbering/list-level'
import { setListLevel } from '../text/numbering/numbering-changes'
import { NumberingFormat } from '../text/numbering/numbering-format'
import { isLevel } from '../text/props/levels'
import { Jc } from '../text/props/paragraph-props'
import { CRunProps } from '../text/props/run-props'
import { ApiObject, choiceOf, asNumber, textOr } from './api-object'
import { change } from './script-change'

/** One of the nine levels of a list. The index begins with 0. */
interface LevelPlace {
  readonly list: CListInstance
  readonly index: number
}

const { none, bullet, decimal, upperRoman, lowerRoman, upperLetter, lowerLetter, decimalZero } = NumberingFormat

/** Number format and the text after the number, by the name that scripts use. */
const templates: Readonly<Record<string, readonly [NumberingFormat, string]>> = {
  '1)': [decimal, ')'],
  '1.': [decimal, '.'],
  'I.': [upperRoman, '.'],
  'A.': [upperLetter, '.'],
  'a)': [lowerLetter, ')'],
  'a.': [lowerLetter, '.'],
  'i.': [lowerRoman, '.'],
}
/**
 * The keys are the names that scripts pass to `SetCustomType`.
 */
const formats = { none, bullet, decimal, lowerRoman, upperRoman, lowerLetter, upperLetter, decimalZero }
const alignments = { left: Jc.Left, right: Jc.Right, center: Jc.Center }

export class ApiNumberingLevel extends ApiObject<LevelPlace> {
  protected readonly kindName = 'numberingLevel'

  /** Returns another level of the same list. */
  GetLevel(index: unknown): ApiNumberingLevel | null {
    // Anything but a valid level number gives null.
    const level = asNumber(index)
    return level !== undefined && isLevel(level)
      ? new ApiNumberingLevel({ list: this.element.list, index: level })
      : null
  }

  /**
   * `text` is used for bullets only. An unknown name returns false and changes nothing.
   */
  SetTemplateType(name: unknown, text?: unknown): boolean {
    const { index } = this.element
    if (name === 'none') return this.put({ Format: none, LvlText: [] })
    if (name === 'bullet') {
      // New run properties replace those of the level, so the bullet doesn't keep the formatting
      // of an earlier marker.
      return this.put({ Format: bullet, LvlText: parseLevelText(textOr(text, '•'), -1), TextPr: new CRunProps() })
    }
    const [Format, end] = choiceOf(templates, name) ?? []
    // `%` with a number that begins with 1 stands for the number of that level. At index 2, `a)`
    // gives the text `%3)`.
    return Format !== undefined && this.put({ Format, LvlText: parseLevelText(`%${index + 1}${end}`, index) })
  }

  SetCustomType(format: unknown, text: unknown, alignment: unknown): boolean {
    const [Format, side] = [choiceOf(formats, format), choiceOf(alignments, alignment)]
    // Both names are checked before anything is stored, so a wrong alignment doesn't leave a
    // changed format behind.
    if (Format === undefined || side === undefined) return false
    return this.put({ Format, LvlText: parseLevelText(textOr(text, ''), this.element.index), Jc: side })
  }

  private put(changes: Partial<CListLevel>): boolean {
    const { list, index } = this.element
    return change([], false, () => {
      // Only the given fields differ from the current level. They are set on a copy, and
      // `setListLevel` puts that copy in place of the level.
      setListLevel(list, index, Object.assign(list.getLevel(index).copy(), changes))
      return true
    })
  }
}

/** Creates a list that begins with a marker like `preset`, and returns its first level. */
export function createList({ numbering }: Document, preset: unknown): ApiNumberingLevel | null {
  const marker = textOr(preset, '•')
  // An empty marker is refused before a definition or list is made.
  if (marker === '') return null
  return change([], null, () => {
    const definition = createListDefinition(marker)
    // The list refers to its definition by id only, so both have to be added to the numbering.
    const list = runWithoutHistory(() => new CListInstance(new CListInstanceProps({ Definition: definition.id })))
    numbering.add(definition)
    numbering.add(list)
    return new ApiNumberingLevel({ list, index: 0 })
  })
}

import { enumeration, list, type PlainObject } from '../../base/records/records'
import { objectRegistry } from '../../base/object-registry'
import { levelWithIds } from '../../binary/word/numbering-table'
import { CListDefinition, CListDefinitionProps, ListKind } from '../../../word/text/numbering/list-definition'
import { CLevelOverride, CListInstance, CListInstanceProps } from '../../../word/text/numbering/list-instance'
import { CLegacyNumbering, CListLevel, Suff } from '../../../word/text/numbering/list-level'
import { NumberingFormat } from '../../../word/text/numbering/numbering-format'
import { isObject, jsonObject, asText } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { justification, pPr, rPr } from './run-and-paragraph-props'

const { Tab: tab, Space: space, Nothing: nothing } = Suff

const level = jsonObject(CListLevel, {
  Jc: ['lvlJc', justification],
  Suff: ['suff', enumeration({ tab, space, nothing })],
  Format: ['numFmt.val', enumeration(NumberingFormat)],
  IsLegal: 'isLgl',
  Legacy: ['legacy', jsonObject(CLegacyNumbering, { Legacy: 'legacy', Indent: 'legacyIndent', Space: 'legacySpace' })],
  ParaPr: ['pPr', pPr],
  TextPr: ['rPr', rPr],
  PStyle: 'pStyle',
  Restart: 'restart',
  Start: 'start',
  LvlText: 'lvlText',
})

const definition = jsonObject(CListDefinitionProps, {
  Levels: ['lvl', list(level)],
  NumStyleLink: 'numStyleLink',
  StyleLink: 'styleLink',
  Kind: ['multiLevelType', enumeration(ListKind)],
})

const override = jsonObject(CLevelOverride, { Level: ['lvl', level], Start: 'startOverride', Index: 'ilvl' })

/**
 * Writes the lists of the paragraphs that were written, with their definitions. Returns undefined if there are none.
 */
export function writeNumbering(writer: CJsonWriter): PlainObject | undefined {
  const definitions = new Map<string, PlainObject>()
  const lists = new Map<string, PlainObject>()
  const writeDefinition = (listDefinition: unknown): void => {
    if (!(listDefinition instanceof CListDefinition) || definitions.has(listDefinition.id)) return
    const props = listDefinition.props.copy()
    props.Levels = props.Levels?.map(item => levelWithIds(item, writer))
    for (const link of ['StyleLink', 'NumStyleLink'] as const) {
      const style = props[link]
      if (style !== undefined) props[link] = writer.style(style)
    }
    definitions.set(listDefinition.id, { ...definition.toPlain(props), abstractNumId: listDefinition.id })
  }
  for (const [id, listInstance] of writer.lists) {
    const { Definition: definitionId, Overrides = [] } = listInstance.props
    writeDefinition(listInstance.collection?.get(definitionId))
    // A numbering style can lead from this definition to another one.
    writeDefinition(listInstance.definition)
    lists.set(id, {
      abstractNumId: definitionId,
      lvlOverride: Overrides.map(item => {
        const copy = item.copy()
        if (item.Level) copy.Level = levelWithIds(item.Level, writer)
        return override.toPlain(copy)
      }),
      numId: id,
    })
  }
  if (lists.size === 0) return undefined
  return { abstractNum: Object.fromEntries(definitions), num: Object.fromEntries(lists), type: 'numbering' }
}

/** Reads lists. Each is added to the document when a paragraph or a style first refers to it. */
export function readNumbering(reader: CJsonReader, plain: unknown): void {
  if (!isObject(plain)) return
  const written = entriesOf(plain.abstractNum)
  const definitions = new Map(
    written.map(([id, plainDefinition]) => [
      id,
      joined(reader, newId => readDefinition(reader, plainDefinition, newId)),
    ]),
  )
  for (const [id, { abstractNumId, lvlOverride }] of entriesOf(plain.num)) {
    const ownId = asText(abstractNumId) ?? ''
    const definition = definitions.get(ownId)
    if (!definition) continue
    const addList = joined(reader, newId => {
      // If the definition refers to a numbering style, the levels are in the definition of that style, which is
      // therefore read too.
      const link = written.find(([other]) => other === ownId)?.[1].numStyleLink
      for (const [other, { styleLink }] of written) if (link && styleLink === link) definitions.get(other)?.()
      const props = new CListInstanceProps({ Definition: definition(), Overrides: readOverrides(reader, lvlOverride) })
      return new CListInstance(props, newId)
    })
    reader.lists.set(id, addList)
  }
}

/**
 * Returns a function that reads a list or definition on the first call, adds it to the document and returns its id. The
 * id exists before the rest is read, because lists and the styles of their levels refer to each other.
 */
function joined(reader: CJsonReader, read: (id: string) => CListDefinition | CListInstance): () => string {
  let id: string | undefined
  return () => {
    if (id !== undefined) return id
    id = objectRegistry.newId()
    const created = read(id)
    reader.join(() => reader.document?.numbering.add(created))
    return id
  }
}

function readOverrides(reader: CJsonReader, plain: unknown): readonly Readonly<CLevelOverride>[] {
  return (list(override).fromPlain(plain) ?? []).flatMap(levelOverride => {
    if (levelOverride.Index === undefined) return []
    const copy = levelOverride.copy()
    if (levelOverride.Level) copy.Level = levelWithIds(levelOverride.Level, reader)
    return copy
  })
}

function readDefinition(reader: CJsonReader, plain: PlainObject, id: string): CListDefinition {
  const props = definition.fromPlain(plain) ?? new CListDefinitionProps()
  props.Levels = props.Levels?.map(item => withoutUsedStyle(reader, levelWithIds(item, reader)))
  for (const link of ['StyleLink', 'NumStyleLink'] as const) {
    const style = props[link]
    if (style !== undefined) props[link] = reader.style(style)
  }
  return new CListDefinition(props, id)
}

/** Removes the style of a level if the document already has it, because a style can belong to only one list. */
function withoutUsedStyle(reader: CJsonReader, level: Readonly<CListLevel>): Readonly<CListLevel> {
  if (level.PStyle === undefined || !reader.document?.styles.get(level.PStyle)) return level
  const copy = level.copy()
  copy.PStyle = undefined
  return copy
}

function entriesOf(plain: unknown): readonly (readonly [string, PlainObject])[] {
  return isObject(plain)
    ? Object.entries(plain).flatMap(([id, plainEntry]) => (isObject(plainEntry) ? [[id, plainEntry]] : []))
    : []
}

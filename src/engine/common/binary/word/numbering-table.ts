/*
 * Writes and reads list definitions and the lists that use them. In the file both have numbers,
 * and a list names its definition by number. In the document they have string ids, so each
 * direction translates between the two, and also translates the styles that levels and definitions
 * name. Definitions come before lists in the file, because reading looks up the definition of a
 * list among those it has already read.
 */
import { type Form, propertyList, recordList, recordsOf } from '../../base/records/forms'
import { int32, list, nested, record } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { CListDefinition, CListDefinitionProps } from '../../../word/text/numbering/list-definition'
import { CLevelOverride, CListInstance, CListInstanceProps } from '../../../word/text/numbering/list-instance'
import { CLegacyNumbering, CListLevel } from '../../../word/text/numbering/list-level'
import { copyFields } from '../stored-fields'
import { type IdTranslation, keepIdInFile, paragraphPropsWithIds, runPropsWithIds } from './file-ids'
import { storedParagraphProps } from './paragraph-props'
import type { DocyReadState } from './read-state'
import {
  DefinitionProperty,
  LegacyNumberingProperty,
  LevelOverrideProperty,
  ListEntry,
  ListLevelProperty,
  ListProperty,
  NumberingRecord,
} from './record-numbers'
import { storedRunProps } from './run-props'
import { type DocySaveContext, MetOrder } from './save-context'

/**
 * The spread gives the record numbers of plain properties. The entries after it replace those
 * whose value is a group of records, which need a form besides the number.
 */
const storedLevel: Form<CListLevel> = propertyList(CListLevel, {
  ...ListLevelProperty,
  TextPr: [ListLevelProperty.TextPr, storedRunProps],
  ParaPr: [ListLevelProperty.ParaPr, storedParagraphProps],
  Legacy: [ListLevelProperty.Legacy, propertyList(CLegacyNumbering, LegacyNumberingProperty)],
})

class CStoredDefinition extends record({ Id: int32, ...CListDefinitionProps.rows }) {}

const storedDefinition = recordList(CStoredDefinition, {
  ...DefinitionProperty,
  Levels: [DefinitionProperty.Levels, recordsOf(ListEntry, storedLevel)],
})

/**
 * The definition is a number here, whereas the properties of a list in the document hold the id of
 * the definition.
 */
class CStoredList extends record({ Id: int32, Definition: int32, Overrides: list(nested(CLevelOverride)) }) {}

const storedOverride = propertyList(CLevelOverride, {
  Index: LevelOverrideProperty.Index,
  Level: [LevelOverrideProperty.Level, storedLevel],
  Start: LevelOverrideProperty.Start,
})

const storedList = recordList(CStoredList, {
  ...ListProperty,
  Overrides: [ListProperty.Overrides, recordsOf(ListEntry, storedOverride)],
})

/**
 * Works in both directions: writing passes the save context as `ids`, reading passes the read
 * state. The changes go to a copy, so the level that was passed in keeps its own ids.
 */
export function levelWithIds(level: Readonly<CListLevel>, ids: IdTranslation): Readonly<CListLevel> {
  const copy = level.copy()
  if (level.PStyle !== undefined) copy.PStyle = ids.style(level.PStyle)
  copy.TextPr = runPropsWithIds(level.TextPr, ids)
  copy.ParaPr = paragraphPropsWithIds(level.ParaPr, ids)
  return copy
}

function overrideWithIds(override: Readonly<CLevelOverride>, ids: IdTranslation): Readonly<CLevelOverride> {
  const copy = override.copy()
  if (override.Level) copy.Level = levelWithIds(override.Level, ids)
  return copy
}

export function writeNumbering(context: DocySaveContext): void {
  const { writer, document, lists, collector } = context
  const { numbering } = document
  const definitions = new MetOrder<CListDefinition>(1)
  // Without a collector the definitions of the document are numbered first, including those that
  // no list uses. With a collector only the definitions that the written lists refer to get a
  // number.
  if (!collector) for (const definition of numbering.definitions) definitions.numberOf(definition)
  // The lists are prepared before any definition is written, because this step can add definitions
  // to `definitions`. An id that belongs to no list instance gives no record.
  const written = [...lists.met].flatMap(([id, number]) => {
    const list = numbering.get(id)
    if (!(list instanceof CListInstance)) return []
    const ownDefinition = numbering.get(list.props.Definition)
    // The list's own definition can refer to a numbering style. The definition of that style is then used, so it is
    // written too.
    if (list.definition) definitions.numberOf(list.definition)
    return new CStoredList({
      Id: number,
      Definition: ownDefinition instanceof CListDefinition ? definitions.numberOf(ownDefinition) : undefined,
      Overrides: list.props.Overrides?.map(override => overrideWithIds(override, context)),
    })
  })
  for (const [{ props }, number] of definitions.met) {
    const stored = copyFields(CStoredDefinition, props)
    stored.Id = number
    // These two properties hold style ids, which mean nothing in the file until the context has
    // translated them.
    for (const name of ['StyleLink', 'NumStyleLink'] as const) {
      const id = props[name]
      if (id !== undefined) stored[name] = context.style(id)
    }
    stored.Levels = props.Levels?.map(level => levelWithIds(level, context))
    writer.writeValue(NumberingRecord.Definition, storedDefinition, stored)
  }
  for (const list of written) writer.writeValue(NumberingRecord.List, storedList, list)
}

/** Reads the lists. Must be called after the styles are read. */
export function readNumbering(state: DocyReadState): void {
  const { stream, reader, document, listIds, isPaste } = state
  // Maps the number of a definition in the file to the id of the new definition. If the file
  // numbers a definition 4 and a list names 4, the list gets the id stored under 4. A number that
  // isn't in the map leaves the list without a definition.
  const definitions = new Map<number, string>()
  reader.readRecords(stream.bytesLeft, (type, length) => {
    if (type === NumberingRecord.Definition) {
      const stored = storedDefinition.read(stream, length)
      // Takes over only the fields of the document's own properties. The number from the file is
      // used for the map below.
      const props = copyFields(CListDefinitionProps, stored)
      for (const name of ['StyleLink', 'NumStyleLink'] as const) {
        const id = stored[name]
        if (id !== undefined) props[name] = state.style(id)
      }
      props.Levels = stored.Levels?.map(level => levelWithIds(level, state))
      const definition = new CListDefinition(props)
      if (stored.Id !== undefined) definitions.set(stored.Id, definition.id)
      document.numbering.add(definition)
    } else if (type === NumberingRecord.List) {
      const { Id, Definition, Overrides } = storedList.read(stream, length)
      const list = new CListInstance(
        new CListInstanceProps({
          Definition: Definition === undefined ? undefined : definitions.get(Definition),
          Overrides: Overrides?.map(override => overrideWithIds(override, state)),
        }),
      )
      // Paragraph properties find a list through `listIds`, by its number as a string: a list with
      // number 3 is stored under '3'. A list with number 0 or without a number is added to the
      // document but gets no entry here.
      if (Id) {
        // A pasted list doesn't keep its number from the file, since that number belongs to
        // another document.
        if (!isPaste) keepIdInFile(list, String(Id))
        listIds.set(String(Id), list.id)
      }
      document.numbering.add(list)
    }
    return ReadResult.ReadOk
  })
}

/*
 * Answers what a paragraph asks its parent from plain fields, which a test can set at any time.
 * Styles, theme and numbering sit together in one `TextSurroundings` object; `addStyle` and
 * `addList` extend that object, and paragraphs can then refer to the new entries by id. In the
 * other direction, elements report their changes, and these are collected for the test to inspect.
 */
import { objectRegistry } from '../../../common/base/object-registry'
import { createDefaultTheme } from '../../../common/drawing/format/default-theme'
import type { LineInterval, ParagraphContainer } from '../item-contract'
import { CListDefinition } from '../numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../numbering/list-instance'
import type { CListLevel } from '../numbering/list-level'
import { setListLevel } from '../numbering/numbering-changes'
import { CNumberingTable } from '../numbering/numbering-table'
import { addDefaultStyles } from '../styles/default-styles'
import { CStyleCollection } from '../styles/style-collection'
import { CWordStyleProps } from '../styles/style-props'
import { WordStyle } from '../styles/word-style'
import type { CDocElementBase } from './doc-element-base'
import type { CParagraph } from './paragraph'
import { TextSurroundings } from './text-surroundings'

/** A container for paragraphs in tests. By default, it is the body of a document with the built-in styles. */
export class TestContainer implements ParagraphContainer {
  readonly id = objectRegistry.newId()
  readonly changed: CDocElementBase[] = []
  surroundings: TextSurroundings
  headerFooterKind: 'header' | 'footer' | undefined
  isNote = false
  isLastCell: boolean | undefined
  /**
   * `declare` creates no property, so a new container lacks this method until a test assigns it.
   */
  declare getNumbers?: NonNullable<ParagraphContainer['getNumbers']>
  declare onListsChanged?: (from: CParagraph, listIds: ReadonlySet<string>) => void

  /**
   * The default is evaluated for each new container. A list or style added to one is therefore not
   * seen in another, unless a test passes the same surroundings to both.
   */
  constructor(surroundings = documentSurroundings()) {
    this.surroundings = surroundings
  }

  /** Adds a list. `levels` are the properties of its levels, from the first one on. */
  addList(...levels: readonly Partial<Pick<CListLevel, 'ParaPr' | 'TextPr' | 'Format' | 'LvlText'>>[]): CListInstance {
    const definition = new CListDefinition()
    // The list names its definition by id, so both are put into the numbering table before the
    // levels are read and set.
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    for (const item of [definition, list]) this.surroundings.numbering?.add(item)
    // A level is copied before it is changed, and properties that aren't given keep their values.
    // With one argument, only level 0 is set.
    levels.forEach((props, index) => setListLevel(list, index, Object.assign(list.getLevel(index).copy(), props)))
    return list
  }

  /** Adds a style and returns its id. */
  addStyle(props: ConstructorParameters<typeof CWordStyleProps>[0]): string {
    const style = new WordStyle(new CWordStyleProps(props))
    this.surroundings.styles.add(style)
    return style.id
  }

  onElementChanged(element: CDocElementBase): void {
    this.changed.push(element)
  }

  getHeaderFooterKind(): 'header' | 'footer' | undefined {
    return this.headerFooterKind
  }

  isInNote(): boolean {
    return this.isNote
  }

  isInShape(): boolean {
    return this.surroundings.shape !== undefined
  }

  isLastCellOfRow(): boolean | undefined {
    return this.isLastCell
  }

  /**
   * Without intervals, `firstLineLimits` leaves the full width to the first line.
   */
  getFloatIntervals(): readonly LineInterval[] {
    return []
  }
}

export function documentSurroundings(): TextSurroundings {
  return objectRegistry.whileLoading(() => {
    const styles = new CStyleCollection()
    addDefaultStyles(styles)
    return new TextSurroundings({ styles, theme: createDefaultTheme(), numbering: new CNumberingTable() })
  })
}

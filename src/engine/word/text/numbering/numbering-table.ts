import { history } from '../../../common/base/history/history'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import { CObjectCollection, collectionContent } from '../object-collection'
import type { CListRef } from '../props/list-ref'
import { CListDefinition } from './list-definition'
import { CListInstance } from './list-instance'
import { NumberingDFH } from './numbering-dfh'

type NumberingItem = CListDefinition | CListInstance

const content = collectionContent<NumberingItem>(
  NumberingDFH.Table,
  NumberingDFH.TableAddItems,
  NumberingDFH.TableRemoveItems,
  object => object instanceof CListDefinition || object instanceof CListInstance,
)

/** The lists of a document and the definitions that they share. */
export class CNumberingTable extends CObjectCollection<NumberingItem> {
  readonly classNumber = NumberingDFH.Table
  /**
   * Definitions by the id of the numbering style that has their levels. Undefined after a change, until it is needed
   * again.
   */
  private definitionsByStyle: ReadonlyMap<string | undefined, CListDefinition> | undefined

  constructor(id?: string) {
    super(content, id)
  }

  get definitions(): readonly CListDefinition[] {
    return this.items.filter(item => item instanceof CListDefinition)
  }

  get lists(): readonly CListInstance[] {
    return this.items.filter(item => item instanceof CListInstance)
  }

  /**
   * Returns the list of a reference, or undefined if the reference is missing, means "no list" or names a list that
   * doesn't exist.
   */
  findList(reference: Readonly<CListRef> | undefined): CListInstance | undefined {
    const list = this.get(reference?.NumId)
    return list instanceof CListInstance ? list : undefined
  }

  /** Returns the definition with the id, or the one to which its numbering style leads. */
  findDefinition(id: string | undefined): CListDefinition | undefined {
    const definition = this.get(id)
    if (!(definition instanceof CListDefinition)) return undefined
    const { NumStyleLink: style } = definition.props
    if (style === undefined) return definition
    this.definitionsByStyle ??= new Map(this.definitions.map(owner => [owner.props.StyleLink, owner]))
    return this.definitionsByStyle.get(style) ?? definition
  }

  protected override markUsersOf(item: NumberingItem): void {
    if (item instanceof CListInstance) return history.recalcData.addList(item.id)
    for (const list of this.lists) {
      const definition = this.get(list.props.Definition)
      // A list that takes its levels from a numbering style may have had them from the changed definition until now.
      const borrows = definition instanceof CListDefinition && definition.props.NumStyleLink !== undefined
      if (list.props.Definition === item.id || borrows) history.recalcData.addList(list.id)
    }
  }

  override onChange(): void {
    super.onChange()
    this.definitionsByStyle = undefined
  }
}

registerObjectClass(NumberingDFH.Table, id => new CNumberingTable(id))

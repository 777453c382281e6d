import { makeAutoObservable } from 'mobx'
import type { TableStylePreview } from '../../../../../../engine/word/editor/table-style-preview'

/** Previews of tables in each of the document's styles. */
class TableSettingsStore {
  /** Previews of the styles. The list is empty until they are requested. */
  defaultStyles: readonly TableStylePreview[] = []

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  /** Sets the previews. There is only one kind of them. */
  setStyles(styles: readonly TableStylePreview[], _kind: 'default'): void {
    this.defaultStyles = styles
  }

  /** Removes the previews, because another document or theme has changed the styles. */
  reset(): void {
    this.defaultStyles = []
  }
}

export const storeTableSettings = new TableSettingsStore()

import { makeAutoObservable } from 'mobx'

/** The panels that the main page can show over the document. */
export type PanelName = 'add' | 'edit' | 'settings' | 'coauth' | 'fab' | 'search' | 'searchSettings' | 'navigation'

/** Which panels of the main page are open. */
export class MainPanels {
  /** A floating button shows until the user reads on. */
  private readonly opened = new Set<PanelName>(['fab'])
  /** Page element that the editing panel points at on a tablet, when a screen names one. */
  editTarget: string | undefined = undefined

  constructor() {
    makeAutoObservable(this)
  }

  openOptions(name: PanelName): void {
    this.opened.add(name)
  }

  closeOptions(name: PanelName): void {
    this.opened.delete(name)
    if (name === 'edit') this.editTarget = undefined
  }

  /** Opens the editing panel; `button` is a selector. */
  editShowOptions({ button }: { readonly button?: string } = {}): void {
    this.editTarget = button
    this.opened.add('edit')
  }

  isOpen(name: PanelName): boolean {
    return this.opened.has(name)
  }
}

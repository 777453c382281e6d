import { makeAutoObservable } from 'mobx'

/** Panels that the main page can show over the document. */
export type PanelName = ContentPanel | 'search' | 'searchSettings' | 'comments' | 'plugin'
/** Panels whose content each application provides. */
export type ContentPanel = 'add' | 'edit' | 'settings' | 'coauth' | 'fab' | 'navigation'

interface ShowOptions {
  /** Selector of the button at which the panel points. If it is missing, the panel points at its usual button. */
  readonly button?: string
  /** Page of the panel that is open at first. If it is missing, it is the panel's usual first page. */
  readonly path?: string
}

/**
 * Panels of which only one is open at a time. The search isn't among them, because it stays open above them while the
 * user formats a found place.
 */
const coveringPanels: readonly PanelName[] = [
  'add',
  'edit',
  'settings',
  'coauth',
  'navigation',
  'searchSettings',
  'comments',
]

/** State of the main page's panels: which of them are open, and where they point. */
export class MainPanels {
  /** The floating button is visible until the user scrolls down. */
  private readonly opened = new Set<PanelName>(['fab'])
  /** Selectors of the elements at which panels point on a tablet, for panels that were opened with such an element. */
  private readonly targets = new Map<PanelName, string>()
  private readonly paths = new Map<PanelName, string>()

  constructor() {
    makeAutoObservable(this)
  }

  openOptions(name: PanelName, { button, path }: ShowOptions = {}): void {
    if (button === undefined) this.targets.delete(name)
    else this.targets.set(name, button)
    if (path === undefined) this.paths.delete(name)
    else this.paths.set(name, path)
    // The toolbar's buttons can be used while a panel leaves the document visible, so another panel may still be open.
    if (name !== 'fab') for (const other of coveringPanels) if (other !== name) this.closeOptions(other)
    this.opened.add(name)
  }

  closeOptions(name: PanelName): void {
    this.opened.delete(name)
    this.targets.delete(name)
  }

  editShowOptions(options?: ShowOptions): void {
    this.openOptions('edit', options)
  }

  targetOf(name: PanelName): string | undefined {
    return this.targets.get(name)
  }

  pathOf(name: PanelName): string | undefined {
    return this.paths.get(name)
  }

  isOpen(name: PanelName): boolean {
    return this.opened.has(name)
  }
}

import { makeAutoObservable } from 'mobx'

/** The panels that the main page can show over the document. */
export type PanelName = ContentPanel | 'search' | 'searchSettings' | 'comments' | 'plugin'
/** Those whose content each application brings. */
export type ContentPanel = 'add' | 'edit' | 'settings' | 'coauth' | 'fab' | 'navigation'

interface ShowOptions {
  /** Selector of the button that the panel belongs to; otherwise it has one in the bar. */
  readonly button?: string
  /** The page that the panel begins with, of those that it has. */
  readonly path?: string
}

/** Of these, one is open at a time. The search stands above them, and goes on while a found place is formatted. */
const coveringPanels: readonly PanelName[] = [
  'add',
  'edit',
  'settings',
  'coauth',
  'navigation',
  'searchSettings',
  'comments',
]

/** Which panels of the main page are open. */
export class MainPanels {
  /** A floating button shows until the user reads on. */
  private readonly opened = new Set<PanelName>(['fab'])
  /** What panels point at on a tablet, where whoever has opened them has named something: selectors. */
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
    // The bar's buttons stay in reach of a panel that leaves the document visible.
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

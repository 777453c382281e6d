import { history } from '../../base/history/history'
import { onResetEngine } from '../../base/reset-engine'
import type { CDrawingTheme } from './theme'

/** What changed in a theme; also the type of the recalculation data that follow from it. */
export const ThemeChange = {
  /** Colours, fonts, formats or the defaults of new objects: all that can be seen. */
  Content: 1091,
  ExtraColorSchemes: 1092,
  Name: 1093,
} as const
export type ThemeChange = (typeof ThemeChange)[keyof typeof ThemeChange]

/** A document that is laid out anew when its theme changes. */
interface ThemedDocument {
  readonly kind: 'document'
  /** Marks the whole document for recalculation. */
  recalculateAll(): void
  /** The contents that stand inside its elements. */
  getInnerContents(): Iterable<{ recalculateAll(): void }>
  clearDrawingCaches(): void
}

interface ThemeUser {
  refreshAllContents(): void
}

interface ThemedPresentation {
  readonly kind: 'presentation'
  isThemeChanged: boolean
  /** Masters, layouts and slides that use the theme, in this order. */
  getThemeUsers(theme: CDrawingTheme): readonly ThemeUser[]
}

export type ThemeOwner = ThemedDocument | ThemedPresentation

let owner: ThemeOwner | undefined
onResetEngine(() => registerThemeOwner(undefined))

/** The page's document says that it shows themes. Until then their changes have nobody to tell. */
export function registerThemeOwner(document: ThemeOwner | undefined): void {
  owner = document
}

/** At the start of a layout pass: the document that shows the theme marks what has to be laid out after the change. */
export function refreshThemeOwner(theme: CDrawingTheme, change: ThemeChange): void {
  if (owner?.kind === 'document') {
    if (change === ThemeChange.Content) refreshDocument(owner)
  } else if (owner?.kind === 'presentation') {
    refreshPresentation(owner, theme, change)
  }
}

function refreshDocument(document: ThemedDocument): void {
  document.recalculateAll()
  for (const content of document.getInnerContents()) content.recalculateAll()
  document.clearDrawingCaches()
}

function refreshPresentation(presentation: ThemedPresentation, theme: CDrawingTheme, change: ThemeChange): void {
  if (change === ThemeChange.Name) {
    history.addRecalcData({ type: change })
    return
  }
  const users = presentation.getThemeUsers(theme)
  if (change === ThemeChange.ExtraColorSchemes) {
    if (users.length > 0) history.addRecalcData({ type: change, object: users })
    return
  }
  presentation.isThemeChanged = true
  for (const user of users) user.refreshAllContents()
  history.addRecalcData({ type: change, object: theme })
}

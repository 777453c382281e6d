import { history } from '../../base/history/history'
import { onResetEngine } from '../../base/reset-engine'
import type { CDrawingTheme } from './theme'

/** Kind of a change to a theme. Also the type of the recalculation data that follow from it. */
export const ThemeChange = {
  /** Change to colours, fonts, formats or the defaults of new objects, which can be visible. */
  Content: 1091,
  ExtraColorSchemes: 1092,
  Name: 1093,
} as const
export type ThemeChange = (typeof ThemeChange)[keyof typeof ThemeChange]

/** Document whose whole layout is calculated again when its theme changes. */
interface ThemedDocument {
  readonly kind: 'document'
  /** Marks the whole document for recalculation. */
  recalculateAll(): void
  /** Returns the contents nested inside the document's elements. */
  getInnerContents(): Iterable<{ recalculateAll(): void }>
  clearDrawingCaches(): void
}

interface ThemeUser {
  refreshAllContents(): void
}

interface ThemedPresentation {
  readonly kind: 'presentation'
  isThemeChanged: boolean
  /** Returns the masters, layouts and slides that use the theme, in this order. */
  getThemeUsers(theme: CDrawingTheme): readonly ThemeUser[]
}

export type ThemeOwner = ThemedDocument | ThemedPresentation

let owner: ThemeOwner | undefined
onResetEngine(() => registerThemeOwner(undefined))

/** Sets the open document, which is refreshed when a theme changes. Without one, theme changes refresh nothing. */
export function registerThemeOwner(document: ThemeOwner | undefined): void {
  owner = document
}

/** Marks everything in the open document that a theme change affects. Called at the start of a layout pass. */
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

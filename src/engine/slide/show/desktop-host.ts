interface DesktopHost {
  SetFullscreen?(isOn: boolean): void
}

/** Programs for the desktop that show the page in a window of their own. */
export function hostObject(): DesktopHost | undefined {
  return (globalThis as { readonly ZylDesktopEditor?: DesktopHost }).ZylDesktopEditor
}

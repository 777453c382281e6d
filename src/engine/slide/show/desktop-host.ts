interface DesktopHost {
  SetFullscreen?(isOn: boolean): void
}

/** Returns the desktop program that shows this page in its own window, or undefined if there is none. */
export function hostObject(): DesktopHost | undefined {
  return (globalThis as { readonly ZylDesktopEditor?: DesktopHost }).ZylDesktopEditor
}

import { onResetEngine } from '../base/reset-engine'

const showInBrowser = (text: string): void => console.log(text)
let write = showInBrowser

/** A line in the console of the run. */
export function logScript(text: string): void {
  write(text)
}

/** Puts another console in the place of the browser's. */
export function registerScriptConsole(console: (text: string) => void): void {
  write = console
}

onResetEngine(() => registerScriptConsole(showInBrowser))

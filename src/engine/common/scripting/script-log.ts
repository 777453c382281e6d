import { onResetEngine } from '../base/reset-engine'

const showInBrowser = (text: string): void => console.log(text)
let write = showInBrowser

/** Writes a line to the console of the script. */
export function logScript(text: string): void {
  write(text)
}

/** Registers the function that writes the output of scripts, instead of the browser's console. */
export function registerScriptConsole(console: (text: string) => void): void {
  write = console
}

onResetEngine(() => registerScriptConsole(showInBrowser))

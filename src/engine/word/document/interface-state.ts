import type { Document } from './document'

/** Tells the screens how the text at the cursor looks, or the selected one. */
export function updateInterfaceState(_document: Document): void {}

export function updateRulersState(_document: Document): void {}

/** How a password is shown, and all that a keyboard learns of it. */
export const maskOf = (text: string): string => '*'.repeat(Array.from(text).length)

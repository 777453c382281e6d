/** Returns the language in the address of a page, such as "de-DE", or "en-EN" if there is none in a known form. */
export function pageLanguage(address: string): string {
  const language = /[?&]lang=([^&#]*)/.exec(address)?.[1] ?? ''
  if (language.length === 2) return `${language.toLowerCase()}-${language.toUpperCase()}`
  return language.length === 5 ? language : 'en-EN'
}

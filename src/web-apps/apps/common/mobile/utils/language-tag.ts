/** Returns the language tag for a language as phones name it, such as "de_DE" or "zh_CN_#Hans", or "en" for others. */
export function languageTagOf(name: string): string {
  try {
    return Intl.getCanonicalLocales(name.replace(/_+#.*/, '').replaceAll('_', '-'))[0] ?? 'en'
  } catch {
    return 'en'
  }
}

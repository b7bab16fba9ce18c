const NAME = String.raw`(?:[\w-]*token|password|sign|signature|authorization)`
/** An address within an address is encoded, perhaps more than once. */
const encoded = (...codes: string[]) => `%(?:25)*(?:${codes.join('|')})`
const VALUE = String.raw`(?:(?!${encoded('23', '26', '22')})[^&#\s"'\\,;{}[\]])+`

const SECRETS_IN_TEXT = [
  /(Bearer(?:\s|%20|\+)+|authorization\W+Basic\s+)[^\s"'\\&]+/gi,
  // A quoted value ends with the quote that began it; within a text each has a backslash more.
  new RegExp(String.raw`((?<![\w-])${NAME}(?:\\*["'])?\s*[:=]\s*(\\*["']))(?:(?!(?<!\\)\2)[^])+`, 'gi'),
  new RegExp(String.raw`((?<![\w-])${NAME}(?:\s*[=:]\s*|${encoded('3D', '3A')}))${VALUE}`, 'gi'),
  new RegExp(String.raw`((?:[?&]|${encoded('3F', '26')})[\w-]*code(?:=|${encoded('3D')}))${VALUE}`, 'gi'),
]

/** True for the name of a field whose value may stand in no log, storage or report. */
export const isSecretName = (name: string) => new RegExp(`^${NAME}$`, 'i').test(name)

/** A text in which the secrets of addresses, records and headers are only a star. */
export const hideSecrets = (text: string) => SECRETS_IN_TEXT.reduce((hidden, secret) => hidden.replace(secret, '$1*'), text)

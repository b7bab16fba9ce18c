const NAME = String.raw`(?:[\w-]*token|password|sign|signature|authorization)`
/** An address within an address is encoded, a record within a text has its quotes escaped. */
const QUOTE = String.raw`\\*"`
const VALUE = String.raw`(?:(?!%2[36]|%22)[^&#\s"'\\,;{}[\]])+`

const SECRETS_IN_TEXT = [
  /(Bearer(?:\s|%20|\+)+)[^\s"'\\&]+/gi,
  new RegExp(String.raw`(${QUOTE}${NAME}${QUOTE}\s*:\s*${QUOTE})[^"\\]+`, 'gi'),
  new RegExp(String.raw`((?<![\w-])${NAME}(?:\s*[=:]\s*|%3D|%3A))${VALUE}`, 'gi'),
  new RegExp(String.raw`((?:[?&]|%3F|%26)[\w-]*code(?:=|%3D))${VALUE}`, 'gi'),
]

/** True for the name of a field whose value may stand in no log, storage or report. */
export const isSecretName = (name: string) => new RegExp(`^${NAME}$`, 'i').test(name)

/** A text in which the secrets of addresses, records and headers are only a star. */
export const hideSecrets = (text: string) => SECRETS_IN_TEXT.reduce((hidden, secret) => hidden.replace(secret, '$1*'), text)

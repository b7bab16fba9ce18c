const SECRET_NAME = String.raw`(?:[\w-]*token|password|sign|signature|authorization)`

const SECRETS_IN_TEXT = [
  new RegExp(String.raw`([?&](?:${SECRET_NAME}|[\w-]*code)=)[^&#\s"']+`, 'gi'),
  new RegExp(String.raw`("${SECRET_NAME}"\s*:\s*")[^"]+`, 'gi'),
  /(Bearer\s+)[^\s"']+/gi,
]

/** True for the name of a field whose value may stand in no log, storage or report. */
export const isSecretName = (name: string) => new RegExp(`^${SECRET_NAME}$`, 'i').test(name)

/** A text in which the secrets of addresses, records and headers are only a star. */
export const hideSecrets = (text: string) => SECRETS_IN_TEXT.reduce((hidden, secret) => hidden.replace(secret, '$1*'), text)

const FREE_MAIL_PROVIDERS = ['qq', '163', '126', 'sina', 'sohu', 'gmail', 'hotmail', 'outlook', 'yahoo']

const FREE_MAIL = new RegExp(String.raw`@(?:${FREE_MAIL_PROVIDERS.join('|')})\.(?:com|cn)(?![a-z\d@.-])`, 'i')

/** Whether an address may be a company's: it is not at a public free-mail provider. The empty one passes. */
export function validateEmailSuffix(address?: string | null): boolean {
  return !FREE_MAIL.test(address ?? '')
}

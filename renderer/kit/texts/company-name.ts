const productDisplayName = 'Tallowin'

/** Shown where the company has no slogan of its own. */
export const officeTagline = '여러명의 직원들이 대표님 대신 일합니다 · 담당자를 고르고 맡기기만 하세요'

export function companyDisplayName(companyName: string | null | undefined): string {
  return companyName?.trim() || productDisplayName
}

/** The first character as people see it, which may be more than one code unit. */
export function companyInitial(companyName: string | null | undefined): string {
  const [first = ''] = companyDisplayName(companyName)
  return first.toUpperCase()
}

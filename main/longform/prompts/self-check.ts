/**
 * The command with which the agent checks its own work, run in the work folder. It tests the same rules as the check of
 * the one-shot writer, on one line so that it can be copied whole.
 */
const program = [
  'import re,json,sys',
  "N='없음'",
  "sys.stdout.reconfigure(encoding='utf-8')",
  "L=[l.strip() for l in open('나레이션_자막.txt',encoding='utf-8-sig') if l.strip()]",
  "P=json.load(open('plan.json',encoding='utf-8-sig'))",
  "n=lambda s:re.sub('[^A-Za-z0-9가-힣]','',s)",
  "C=[c for c in P.get('clips',[]) if isinstance(c,dict)]",
  "A=list(dict.fromkeys(str(e.get('anchor','')) for k in ('clips','videos','images') for e in P.get(k,[]) if isinstance(e,dict)))",
  "R=[f'{i}행 {l}' for i,l in enumerate(L,1) if len(l)>40 or re.search('[!0-9]',l)]",
  'B=[a for a in A if sum(n(l).startswith(n(a)) for l in L)!=1]',
  "F=[t for t in (str(c.get('text','')).strip() for c in C) if t and not re.search('[가-힣ㄱ-ㅣ]',t) and sum(ch.isalpha() for ch in t)>=2]",
  "print(' | '.join([f'줄수 {len(L)}',f'육성 {len(C)}',f'규칙위반 {R[:5] or N}',f'앵커문제 {B[:5] or N}',f'한국어아닌육성 {len(F)} {F[:3] or N}']))",
].join(';')

/** Isolated: modules come from Python alone, never from a file that lies in the work folder. */
export const selfCheckCommand = `python -I -c "${program}"`

/** Korean words for what English titles say most, as "한국말: english english". */
const labels = `
로블록스: roblox
마인크래프트: minecraft
포트나이트: fortnite
게임: game gaming
GTA: gta
포켓몬: pokemon
유튜브: youtube
틱톡: tiktok
쇼츠: shorts
인스타그램: instagram
축구: football soccer
NBA: nba
복싱: boxing
스포츠: sports
골: goal
월드컵: worldcup
케이팝: kpop
노래: song
음악: music
춤: dance
콘서트: concert
커버: cover
노래방: karaoke
강아지: dog puppy
고양이: cat
아기고양이: kitten
동물: animal animals
반려동물: pet pets
새: bird
물고기: fish
사자: lion
호랑이: tiger
원숭이: monkey
판다: panda
음식: food
요리: cooking
먹방: mukbang
먹기: eating
레시피: recipe
치킨: chicken
라면: ramen
디저트: dessert
사탕: candy
초콜릿: chocolate
가족: family
아빠: dad
엄마: mom
아기: baby
자매: sister
형제: brother
아이들: kids
할머니: grandma
할아버지: grandpa
커플: couple
결혼식: wedding
귀여운: cute
웃긴: funny
만족스러운: satisfying
감정적인: emotional
놀라운: amazing
미친: crazy insane
무서운: scary
행복한: happy
슬픈: sad
친절: kindness
사랑: love
와우: wow
최고: best
톱: top
바이럴: viral
에픽: epic
훈훈한: wholesome
밈: meme memes
ASMR: asmr
몰카: prank
챌린지: challenge
이야기: story
영화: movie film
드라마: drama
애니메이션: animation
애니: anime
만화: cartoon
미술: art
그림: drawing
DIY: diy
강좌: tutorial
실험: experiment
마술: magic
기술: skills skill
실패: fail
실패 모음: fails
리액션: reaction
리뷰: review
브이로그: vlog
미니 브이로그: minivlog
언박싱: unboxing
메이크업: makeup
패션: fashion
운동: workout
피트니스: fitness
여행: travel
자연: nature
우주: space
역사: history
과학: science
로봇: robot
AI: ai
자동차: car cars
기차: train
비행기: plane
레고: lego
장난감: toy toys
슬라임: slime
수영장: pool
해변: beach
겨울: winter
여름: summer
크리스마스: christmas
할로윈: halloween
생일: birthday
병원: hospital
학교: school
선생님: teacher
경찰: police
군대: army
의사: doctor
미국: usa
한국: korea
일본: japan
중국: china
인도: india
세계: world`

/**
 * Turns the table above into a lookup from each English word to its Korean label. Trimming drops
 * the line break after the opening quote, which would otherwise become an empty entry. A word put
 * on two lines would keep the later label.
 */
const englishTagLabels: ReadonlyMap<string, string> = new Map(
  labels
    .trim()
    .split('\n')
    .flatMap((line) => {
      // Splits at the colon with its space, so a label may contain spaces, as "실패 모음" does. "게임:
      // game gaming" gives two entries, game and gaming, both with the label 게임.
      const [label = '', words = ''] = line.split(': ')
      return words.split(' ').map((word) => [word, label] as const)
    }),
)

/** What an English keyword means; null for others and for unknown ones. */
export function koreanTagLabel(keyword: string): string | null {
  // A keyword without a Latin letter is turned away before the lookup. The table's words are
  // lowercase, so "Roblox" is lowered and finds 로블록스; the whole keyword must match, so "roblox
  // game" finds nothing.
  return /[a-z]/i.test(keyword) ? (englishTagLabels.get(keyword.toLowerCase()) ?? null) : null
}

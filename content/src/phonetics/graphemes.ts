/**
 * How British English spells its sounds: letters, then the sounds they can stand for.
 * "+" joins the sounds of one spelling; "-" is a sound that nobody hears.
 */
const spellings = `
a æ eɪ ɑː ɒ ɔː ə ɪ e eə i aɪ
e e iː ɪ i ə ɪə ɒ eə eɪ æ
i ɪ aɪ i iː ə aɪə ɪə j æ
o ɒ əʊ uː ʌ ə ʊ ɔː ɪ w+ʌ u
u ʌ uː j+uː ʊ ə j+ʊ j+ə j+u u ɪ e ʊə j+ʊə ɔː w j+ɔː
y i ɪ aɪ ə j
ai eɪ e ə æ ɪ eə aɪ
ay eɪ e i iː
au ɔː ɒ ɑː eɪ əʊ aʊ
aw ɔː
augh ɔː
al ɔː ɑː
ar ɑː ɔː ə
are eə ɑː
air eə
aer eə
ayer eə
ayor eə
ae iː e eə
aigh eɪ
ea iː e eɪ ɪə eə ə
ear ɪə eə ɜː ɑː
eau əʊ j+uː
ee iː i ɪ ɪə
eer ɪə
ei eɪ iː ɪ aɪ e ə
eigh eɪ aɪ
eir eə ɪə
eo iː e ə ɪə
er ɜː ə ɑː
ere ɪə eə ɜː
eu j+uː uː j+ʊə ɔɪ
eur ɜː
ew j+uː uː əʊ
ey i eɪ iː ɪ
eye aɪ
ie iː aɪ e ɪ i ɪə
ier ɪə
ieu uː e
iew j+uː
igh aɪ
ir ɜː ə ɪə aɪ
ire aɪ+ə aɪə
yre aɪ+ə
yr ɜː
oa əʊ ɔː
oar ɔː ə
oe uː əʊ ʌ iː
oi ɔɪ
oir w+ɑː w+aɪ+ə
lia l+ə
oor ɔː ʊə
oo uː ʊ ʌ
or ɔː ɜː ə
ore ɔː
ou aʊ uː ʌ ə ʊ əʊ ɔː ɒ ʊə
oul ʊ
ough ɔː əʊ aʊ uː ə
our ɔː ə ɜː aʊ+ə aʊə ʊə
ow əʊ aʊ ɒ
oy ɔɪ
ue uː j+uː
ueue j+uː
ui uː ɪ j+uː aɪ
uy aɪ
ye aɪ
ur ɜː ə
ure ʊə j+ʊə ə ɔː j+ɔː
tre t+ə
bre b+ə
cre k+ə
io ə
b b
bb b
bt t
c k s ʃ tʃ
cc k tʃ
ch tʃ k ʃ
ci ʃ
ck k
ce s ʃ
d d dʒ t
dd d
dg dʒ
dge dʒ
di dʒ
dj dʒ
ed d t
f f v
ff f
g ɡ dʒ ʒ
gg ɡ dʒ
ge dʒ ʒ
gh ɡ f
gi dʒ
gn n
gu ɡ ɡ+w
gue ɡ
h h
j dʒ j
k k
kn n
l l
ll l
le ə+l l
m m
thm ð+ə+m θ+ə+m
sm z+ə+m
mm m
mb m
mn m
n n ŋ
nn n
ng ŋ
p p
pb b
pt t
pp p
ph f
ps s
q k
qu k+w k
que k
cqu k+w
r r
rr r
rh r
s s z ʃ ʒ
ss s z ʃ
sc s
sch ʃ
se s z
sh ʃ
si ʒ ʃ
ssi ʃ
st s
sw s
t t ʃ tʃ
t- t+iː
tt t
th θ ð t
ti ʃ tʃ
tch tʃ
tw t
tion ʃ+ə+n tʃ+ə+n ʒ+ə+n
sion ʒ+ə+n ʃ+ə+n
ssion ʃ+ə+n
ture tʃ+ə
v v
vv v
ve v
w w
wh w h
wr r
x k+s ɡ+z z k+ʃ k
x- e+k+s
xi k+ʃ
z z s t+s
zz z t+s
ze z
`;

/** A vowel and the "e" behind the next letter speak together: cake, these, five, home, use, type. */
export const splitVowels: Record<string, string[][]> = read("a eɪ\ne iː\ni aɪ iː\no əʊ uː\nu uː j+uː\ny aɪ");

export const graphemes: Record<string, string[][]> = read(spellings);

/** A last "e" that only closes the word: the "ce" of dance, the "te" of favourite. */
export const closed = Object.fromEntries(
  "b ch c d f ff g k l m n p r s t th tt".split(" ").map((letters) => [`${letters}e`, graphemes[letters]!]),
);

function read(text: string) {
  const rows = text
    .trim()
    .split("\n")
    .map((line) => line.split(" "));
  return Object.fromEntries(rows.map(([letters, ...sounds]) => [letters!, sounds.map((sound) => sound.split("+"))]));
}

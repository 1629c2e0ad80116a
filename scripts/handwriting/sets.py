"""Writes the test sets as strokes, one JSON file per set.

usage: python3 sets.py GLYPHS.npz SETS_DIR
All hands are the TEST hands, or finger.py. Words written by fonts are ones that training never saw (`held_out`), or
misspelled; those written by finger.py are everyday words, most of which training has seen in other hands.
"""
import json, os, random, sys
import numpy as np
from data import CODE, TEST, Hands, held_out, word_list
from finger import SHAPES, write

COMMON = """about after again always animal answer apple around aunt baby bag ball banana beautiful because bed before begin
behind bicycle big bird birthday black blue book bottle bread breakfast bridge bring brother build bus butter camera candle
careful carry castle catch chair cheap cheese chicken children chocolate city class clean clever climb clock clothes cloud coat
coffee cold colour cook corner country cousin cry cup dance daughter deep desk dictionary different dinner doctor dog door draw
dream dress drink early earth easy egg eight elephant engine enough evening every exercise eye family famous farmer father
favourite feet finger fish floor flower food football forest forget fork Friday friend fruit funny game garden give glass goodbye
grandmother grass green guitar hair hamburger happy head healthy hear heavy help holiday homework horse hospital hotel hour house
hundred hungry husband ice idea important interesting island jacket January job juice jump keep key kitchen knife know lake
language late laugh leaf learn left letter library light listen little long lunch machine make many map market math maybe meat
medicine milk minute mirror Monday money monkey month moon morning mother mountain mouse mouth music name near neighbour never
new night noisy north nose number ocean office often onion orange other outside page paint paper parents park pencil people
phone picture piece plane plant play please pocket police potato pretty problem purple question quickly quiet quite rabbit rain
read ready red remember restaurant rice right river room round sandwich Saturday school science scissors sea second sentence
September shirt shoe shop short shoulder sister sky sleep slow small smile snow soap soccer sometimes soon soup speak spoon
spring square stairs station stomach stop story street strong student subject sugar summer sun supermarket sweet swim table talk
teacher tennis thank theatre their thing think thirsty thirty thought throw Thursday ticket tiger time tired today together
tomato tomorrow tooth toothbrush towel town toy traffic train tree trousers Tuesday turn twelve twice umbrella uncle under
uniform university until useful usually vegetable very village visit wait walk wall warm wash watch water weather Wednesday week
weekend white whole window winter woman wonderful word work world write wrong year yellow yesterday young zebra zoo""".split()
WRONG = """recieve becouse freind beautifull tommorow definately wich thier untill wensday diffrent intresting favorit sincerly
goverment necesary seperate begining grammer adress libary febuary restarant neibor exersise hapy runing writting stoped studing
vegtable choclate brekfast anser peple littel tabel chidren speek techer lern skool gril sckool bicicle elefant knifes mony
foots yesturday tomatos familly usefull truely realy comming swiming"""


def save(path, rows):
    with open(path, 'w') as f: f.write('[\n' + ',\n'.join(json.dumps(r, separators=(',', ':')) for r in rows) + '\n]\n')
    print(path, len(rows))


def by_font(hands, word, font, seed, strength=0.9):
    """Strokes of a test hand, laid on a pad of 340 x 200 pixels with times as a finger would have."""
    r = random.Random(seed); ss = hands.strokes(word, hands.id(font), seed, strength)
    p = np.concatenate(ss); low, size = p.min(0), np.maximum(np.ptp(p, axis=0), 0.3)
    s = min(320 / size[0], 180 / size[1], r.uniform(22, 50)); at = [r.uniform(5, 335 - size[0] * s), r.uniform(5, 195 - size[1] * s)]
    t, out = r.randrange(500), []
    for q in ss:
        q = (q - low) * s + at; row = []
        for i, (x, y) in enumerate(q):
            if i: t += int(2 + 1000 * np.hypot(*(q[i] - q[i - 1])) / (260 + 60 * r.random()))
            row.append([round(float(x), 1), round(float(y), 1), t])
        out.append(row); t += r.randrange(80, 250)
    return {'text': word, 'hand': font, 'strokes': out}


def by_finger(word, seed, haste, join):
    return {'text': word, 'hand': 'finger', 'strokes': [[[p['x'], p['y'], p['t']] for p in s] for s in write(word, seed, haste, join)]}


if __name__ == '__main__':
    hands, out = Hands(sys.argv[1]), sys.argv[2]; os.makedirs(out, exist_ok=True)
    r = random.Random(2024); can = lambda f, w: hands.can[hands.id(f), [CODE[c] for c in w]].all()
    new = [w for w in word_list() if held_out(w) and w.islower() and w.isalpha() and len(w) <= 10]
    wrong = WRONG.split(); seed = iter(range(10 ** 6, 10 ** 7))
    printed, joined = TEST[:-2], TEST[-2:]
    one = lambda f, w: by_font(hands, w, f, next(seed))
    save(out + '/words-print.json', [one(f, w) for f in printed for w in r.sample(new, 50)])
    save(out + '/words-joined.json', [one(f, w) for f in joined for w in r.sample(new, 100)])
    save(out + '/misspelled.json', [one(f, w) for f in printed for w in r.sample(wrong, 30)])
    save(out + '/capitals.json', [one(f, w) for f in printed for w in [x.upper() for x in r.sample(new, 12)] + [x.capitalize() for x in r.sample(new, 18)] if can(f, w)])
    save(out + '/parts.json', [one(f, w) for f in printed for w in 'ing tion er est ed ly th ch sh oo ea ee igh ou un re ful ness'.split()])
    save(out + '/single-small.json', [one(f, c) for f in printed for c in 'abcdefghijklmnopqrstuvwxyz'])
    save(out + '/single-capital.json', [one(f, c) for f in printed for c in 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'])
    save(out + '/marks.json', [one(f, w) for f in printed for w in "don't can't it's I'm we'll well-known ice-cream T-shirt x-ray o'clock".split()])
    ok = [w for w in COMMON + wrong if all(c in SHAPES for c in w)]
    save(out + '/finger.json', [by_finger(w, next(seed), 1.0, 0) for w in r.sample(ok, 200)])
    save(out + '/finger-joined.json', [by_finger(w, next(seed), 1.0, .5) for w in r.sample(ok, 200)])
    save(out + '/finger-hasty.json', [by_finger(w, next(seed), 1.7, .25) for w in r.sample(ok, 200)])
    # a bit of everything
    extra = "a I ing tion ed er th HAPPY STOP Kate London can't it's don't I'm well-known ice-cream T-shirt o'clock".split()
    texts = r.sample(COMMON, 151) + r.sample(wrong, 30) + extra; r.shuffle(texts)
    save(out + '/mixed.json',
         [by_finger(w, next(seed), r.uniform(.6, 1.3), r.choice([0, 0, .4])) if i % 2 and all(c in SHAPES for c in w)
          else by_font(hands, w, r.choice([f for f in printed if can(f, w)]), next(seed), 0.7) for i, w in enumerate(texts)])

/**
 * Zolu's books under fire: node --import tsx server/bench/pet.ts [actions]. Fifty learners ask for their rooms and buy
 * things, which is timed; then they do 10,000 things at random, on phones that send them twice, while the server is
 * killed ten times; in the end every coin and thing must be accounted for. On a database of its own that is thrown away.
 */
import { setTimeout as wait } from "node:timers/promises";
import { products } from "../src/areas/pet/catalogue.ts";
import { auditPets, liveAtRandom } from "../src/areas/pet/testLives.ts";
import { callPet, port } from "./callPet.ts";
import { ask, steadily, type Times } from "./load.ts";
import { db, end, killServer, newLearners } from "./ownServer.ts";

const actions = Number(process.argv[2] ?? 10_000);
const kills = 10;

function show(name: string, { median, p99 }: Times) {
  console.log(`${name.padEnd(36)} median ${median.toFixed(1).padStart(5)} ms   p99 ${p99.toFixed(1).padStart(5)} ms`);
}

async function measure() {
  const people = await newLearners("timed", 50);
  const goods = products.filter(({ bundle, consumable, price }) => !bundle && !consumable && price <= 60);
  let count = 0;
  const room = (learner: number) => ask(port, people[learner]!.token, "/kq/seed/zolu/room", {});
  const buy = (learner: number) => {
    const { id, price } = goods[Math.floor(count++ / people.length) % goods.length]!;
    const wish = {
      item: id,
      expectedPrice: price,
      quantity: 1,
      account: people[learner]!.userNo,
      requestId: `b${count}`,
    };
    return ask(port, people[learner]!.token, "/kq/seed/zolu/purchase", wish);
  };
  await steadily(50, 50, 3, room); // warm
  show("room, 50 learners, 100 a second", await steadily(50, 100, 10, room));
  show("purchase, 50 learners, 50 a second", await steadily(50, 50, 10, buy));
}

async function survive() {
  const people = await newLearners("wild", 50);
  let done = 0;
  const lives = liveAtRandom({
    accounts: people.map(({ userNo }) => userNo),
    actions,
    async send(learner, path, body) {
      const answer = await callPet(people[learner]!.token, path, body);
      if (path !== "room") done++;
      return answer;
    },
  });
  let isOver = false;
  const ended = lives.finally(() => (isOver = true));
  for (let killed = 1; killed <= kills && !isOver; killed++) {
    while (done < (killed * actions) / (kills + 1) && !isOver) await wait(20);
    await killServer();
  }
  const faults = [...(await ended), ...(await auditPets(db))];
  console.log(`${done} requests of 50 learners, ${kills} kills: ${faults.length ? faults.join("\n") : "all adds up"}`);
  return faults.length;
}

let failed = 1;
try {
  await measure();
  failed = await survive();
} finally {
  await end();
}
process.exit(failed ? 1 : 0);

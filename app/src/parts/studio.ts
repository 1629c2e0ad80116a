import {
  ACESFilmicToneMapping,
  Box3,
  CircleGeometry,
  Color,
  CylinderGeometry,
  DirectionalLight,
  Group,
  HemisphereLight,
  Mesh,
  MeshStandardMaterial,
  PCFShadowMap,
  PerspectiveCamera,
  Scene,
  SphereGeometry,
  SplineCurve,
  Vector2,
  Vector3,
  WebGLRenderer,
  type Object3D,
} from "three";
import model from "../room/scene/room.glb?url";
import { createFurnishing } from "../room/scene/decor/furnishing";
import { sceneryThumbnail } from "../room/scene/decor/scenery";
import { paintSurfaceTexture } from "../room/scene/decor/surfaces";
import { bedside } from "../room/scene/duck/bed";
import { createDuck, type Wears } from "../room/scene/duck/index";
import { planFor } from "../room/scene/duck/plans";
import { createQuilt } from "../room/scene/duck/props/quilt";
import { paint, thing, turned } from "../room/scene/duck/props/shapes";
import { createZolu } from "../room/scene/duck/stage";
import { gardenInPieces } from "../room/scene/garden/index";
import { size } from "../room/scene/garden/play";
import { createLight, lookAt } from "../room/scene/light";
import { openModel } from "../room/scene/model";
import { createPlanner } from "../room/scene/paths";
import { createWardrobe } from "../room/scene/wardrobe/wardrobe";
import type { DuckAction, Thing } from "../room/view";

/** Where pictures are taken: of each thing alone, and of him while he moves. `scripts/petPictures.ts` presses the button. */
type Item = Thing & { slot: string };

const renderer = new WebGLRenderer({ alpha: true, antialias: true, preserveDrawingBuffer: true });
renderer.toneMapping = ACESFilmicToneMapping;
renderer.shadowMap.enabled = true;
renderer.shadowMap.type = PCFShadowMap;
const open = async () => openModel(await (await fetch(model)).arrayBuffer());

/** What `stands` has its feet at the lower edge, for the boards of the shop. */
type Look = { yaw?: number; pitch?: number; fill?: number; stands?: true };
const looks: Record<string, Look> = {
  plant: { stands: true },
  ornament: { stands: true },
  hat: { stands: true, yaw: 0.3, pitch: 0.16 },
  hair: { stands: true, yaw: 0.35, pitch: 0.12 },
  bag: { stands: true, yaw: Math.PI - 0.5, pitch: 0.2 },
  heartBag: { stands: true, yaw: 0.3, pitch: 0.08 },
  wings: { stands: true, yaw: 0.12, pitch: 0.04 },
  glasses: { stands: true, yaw: 0.25, pitch: 0.1 },
  neck: { stands: true, yaw: 0.2, pitch: 0.12 },
  pin: { stands: true },
  bed: { stands: true, yaw: 0.62, pitch: 0.5 },
  seat: { stands: true, yaw: 0.5, pitch: 0.5 },
  desk: { stands: true, yaw: -0.5, pitch: 0.34 },
  computer: { stands: true, yaw: -0.35, pitch: 0.14 },
  rug: { stands: true, yaw: 0.6, pitch: 0.6 },
  curtain: { stands: true },
  frame: { stands: true },
  outfit: { stands: true, yaw: 0.22, pitch: 0.08, fill: 0.96 },
};
const worn = new Set(["outfit", "hat", "glasses", "neck", "pin", "wings", "hair", "bag"]);

function smaller(from: CanvasImageSource, size: number) {
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = size;
  const c = canvas.getContext("2d")!;
  c.imageSmoothingQuality = "high";
  c.drawImage(from, 0, 0, size, size);
  return canvas.toDataURL("image/webp", 0.86);
}

/** Wallpaper, boards and views are flat: a sample with round corners. */
function sample(from: CanvasImageSource, [sx, sy, sw, sh]: [number, number, number, number]) {
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = 520;
  const c = canvas.getContext("2d")!;
  c.beginPath();
  c.roundRect(28, 28, 464, 464, 64);
  c.lineWidth = 20;
  c.strokeStyle = "#fff8ea";
  c.shadowColor = "rgb(90 50 25 / .35)";
  c.shadowBlur = 14;
  c.shadowOffsetY = 6;
  c.stroke();
  c.shadowColor = "transparent";
  c.save();
  c.clip();
  c.drawImage(from, sx, sy, sw, sh, 28, 28, 464, 464);
  c.restore();
  c.stroke();
  return smaller(canvas, 260);
}

const [cream, wood] = ["#f6e3c8", "#c9925f"];
/** Turned on a lathe, from the foot up; what lies outside `cloth` is bare wood. */
function buildStand(profile: [number, number][], cloth: [number, number]) {
  const round = new SplineCurve(profile.map(([radius, height]) => new Vector2(radius, height))).getPoints(72);
  const shape = turned(
    round.map(({ x, y }) => [Math.max(0, x), y]),
    48,
  );
  return thing(
    "Stand",
    paint(shape, ({ y }) => new Color(y > cloth[0] && y < cloth[1] ? cream : wood)),
  );
}
/** Nothing in a shop hangs in the air: what he wears is shown on these, which reach into it. */
const buildStands = () => ({
  clothes: buildStand(
    [
      [0, -0.24],
      [0.3, -0.24],
      [0.29, -0.2],
      [0.07, -0.16],
      [0.05, 0.3],
      [0.4, 0.55],
      [0.36, 0.84],
      [0.16, 0.98],
      [0.11, 1.08],
      [0.16, 1.12],
      [0.16, 1.17],
      [0.07, 1.22],
      [0, 1.23],
    ],
    [0.3, 1.05],
  ),
  /** For hats and hair: the upper half of a head like his. */
  head: buildStand(
    [
      [0, -0.42],
      [0.36, -0.42],
      [0.35, -0.37],
      [0.08, -0.32],
      [0.07, 0],
      [0.4, 0.07],
      [0.66, 0.17],
      [0.71, 0.28],
      [0.62, 0.44],
      [0.35, 0.6],
      [0, 0.65],
    ],
    [0.03, 1],
  ),
  /** For what lies round his neck, or hangs at his chest or back. */
  bust: buildStand(
    [
      [0, -0.06],
      [0.3, -0.06],
      [0.29, -0.02],
      [0.09, 0.03],
      [0.09, 0.2],
      [0.34, 0.28],
      [0.5, 0.42],
      [0.55, 0.57],
      [0.525, 0.7],
      [0.5, 0.8],
      [0.36, 0.92],
      [0.2, 1.02],
      [0.17, 1.14],
      [0.19, 1.26],
      [0.1, 1.31],
      [0, 1.32],
    ],
    [0.23, 2],
  ),
});
/** On two feet, for a pair of curtains. */
function buildRail() {
  const rod = new CylinderGeometry(0.03, 0.03, 2.6, 12).rotateZ(Math.PI / 2).translate(0, 0.78, 0);
  const feet = [-1.27, 1.27].flatMap((x) => [
    new CylinderGeometry(0.035, 0.035, 1.76, 12).translate(x, -0.08, 0),
    new CylinderGeometry(0.16, 0.17, 0.05, 24).translate(x, -0.96, 0),
    new SphereGeometry(0.065, 16, 12).translate(x, 0.82, 0),
  ]);
  return thing("Rail", ...[rod, ...feet].map((part) => paint(part, wood)));
}

/** One thing at a time on nothing: what shop and menus show is what he really wears and has. */
export async function openStill() {
  const shown = 2;
  const scene = new Scene();
  const sun = new DirectionalLight("#fff0e2", 2.1);
  sun.position.set(-3, 6, 6);
  const rim = new DirectionalLight("#e6f4ff", 1);
  rim.position.set(3, 4, -2);
  scene.add(new HemisphereLight("#fff6ea", "#e6c8b4", 1.7), sun, rim);
  const camera = new PerspectiveCamera(22, 1, 0.1, 80);
  camera.layers.set(shown);
  scene.traverse((part) => part.layers.enable(shown));

  const find = await open();
  const duck = new Group();
  duck.add(find("Zolu"));
  scene.add(find("LittleRoom"), duck);
  const pose = createZolu(find("Zolu"));
  pose({ clock: 0.9, calm: true });
  const wardrobe = createWardrobe(find("Zolu"), { head: find("HeadPivot"), body: find("BodyPivot") });
  const furnishing = createFurnishing(find);

  /** Shows only these, as large as they go into a square. */
  function picture(parts: Object3D[], { yaw = 0.15, pitch = 0.1, fill = 0.92, stands }: Look, size = 260) {
    scene.traverse((part) => part instanceof Mesh && part.layers.set(0));
    scene.updateMatrixWorld(true);
    const box = new Box3();
    const seen: Mesh[] = [];
    for (const part of parts)
      part.traverseVisible((piece) => {
        if (!(piece instanceof Mesh) || piece.userData.roomHitThrough) return;
        if (piece.name === "Bundle") return; // the same once more, and its points are elsewhere
        piece.layers.set(shown);
        seen.push(piece);
        box.expandByObject(piece, true);
      });
    if (box.isEmpty()) throw new Error("nothing to be seen");
    const away = new Vector3().setFromSphericalCoords(1, Math.PI / 2 - pitch, yaw);
    const right = new Vector3(0, 1, 0).cross(away).normalize();
    const up = away.clone().cross(right);
    const middle = box.getCenter(new Vector3());
    const tall = 2 * Math.tan((camera.fov * Math.PI) / 360);
    // What counts is the outline as one sees it, so all points are asked.
    const at = new Vector3();
    const distance = 6 * box.getSize(at).length();
    const edge = { left: Infinity, right: -Infinity, low: Infinity, high: -Infinity };
    for (const piece of seen) {
      const position = piece.geometry.attributes.position!;
      for (let n = 0; n < position.count; n += position.count > 20_000 ? 5 : 1) {
        at.fromBufferAttribute(position, n).applyMatrix4(piece.matrixWorld).sub(middle);
        const far = distance - at.dot(away);
        const [x, y] = [at.dot(right) / far, at.dot(up) / far];
        edge.left = Math.min(edge.left, x);
        edge.right = Math.max(edge.right, x);
        edge.low = Math.min(edge.low, y);
        edge.high = Math.max(edge.high, y);
      }
    }
    const wide = Math.max(edge.right - edge.left, edge.high - edge.low);
    const zoom = (fill * tall) / wide;
    const part = (value: number) => (value * zoom) / tall;
    const cx = part((edge.left + edge.right) / 2);
    const cy = stands ? part(edge.low) + 0.485 : part((edge.low + edge.high) / 2);
    camera.position.copy(middle).addScaledVector(away, distance);
    camera.lookAt(middle);
    camera.zoom = zoom;
    const large = 3 * size;
    camera.near = distance / 50;
    camera.far = 4 * distance;
    renderer.setSize(large, large, false);
    camera.setViewOffset(large, large, cx * large, -cy * large, large, large);
    renderer.render(scene, camera);
    return smaller(renderer.domElement, size);
  }

  /** A handful of what fills the air of a whole room. */
  function drifting({ id, color, trim }: Item) {
    const { geometry } = find("LittleRoom").getObjectByName(id)!.children[0] as Mesh;
    const handful = new Group();
    for (const [x, y, size, turn, tint] of [
      [0, 0, 1, 0.4, color],
      [-1.5, 0.9, 0.75, 1.3, trim],
      [1.4, 1.2, 0.85, -0.6, color],
      [-1.1, -1.3, 0.9, 2.2, color],
      [1.5, -0.9, 0.7, 0.9, trim],
    ] as const) {
      const flake = new Mesh(geometry, new MeshStandardMaterial({ color: tint!, roughness: 0.6 }));
      const { radius } = (geometry.computeBoundingSphere(), geometry.boundingSphere!);
      flake.position.set(1.15 * x * radius, 1.15 * y * radius, 0);
      flake.scale.setScalar(size);
      flake.rotation.set(0.4 * turn, 0.5 * turn, turn);
      handful.add(flake);
    }
    scene.add(handful);
    return handful;
  }

  const stands = buildStands();
  const rail = buildRail();
  scene.add(rail);
  find("HeadPivot").add(stands.head);
  find("BodyPivot").add(stands.clothes, stands.bust);
  const standOf = ({ slot, style }: Item) =>
    slot === "hat" || slot === "hair"
      ? [stands.head]
      : (slot === "neck" && !style?.endsWith("Bow")) || slot === "wings" || style === "heartBag"
        ? [stands.bust]
        : [];
  /** Without him: nine ducks on three boards look alike. */
  const clothes = ({ id }: Item) =>
    ["Sailor", "Raincoat", "Detective"]
      .map((name) => find(`Wear${name}`))
      .concat(duck.getObjectByName(id) ?? [], stands.clothes)
      .filter(({ visible }) => visible);

  async function shoot(item: Item): Promise<string> {
    const { slot, id } = item;
    const look = looks[item.style ?? ""] ?? looks[slot] ?? {};
    if (slot === "wall" || slot === "floor") return sample(paintSurfaceTexture(item as never), [0, 0, 256, 256]);
    if (slot === "scenery") {
      const view = new Image();
      view.src = sceneryThumbnail(id);
      await view.decode();
      return sample(view, [60, 0, 165, 165]);
    }
    if (worn.has(slot)) {
      wardrobe.wear({ ...(slot !== "outfit" && { outfit: { id: "none" } }), [slot]: item } as never);
      if (slot === "outfit") return picture(clothes(item), look);
      const ofModel = { Raincoat: "HatRaincoat", Detective: "HatDetective" }[item.style ?? ""];
      const wear = slot === "hat" && ofModel ? find(ofModel) : duck.getObjectByName(id)!;
      return picture([wear, ...standOf(item)], look);
    }
    furnishing.apply({ [slot]: item });
    if (slot === "ambience") return picture([drifting(item)], {});
    const whole = { bed: "Bed", desk: "Desk", computer: "Computer", seat: "Alternate room stool" }[slot];
    const parts = whole ? [find("LittleRoom").getObjectByName(whole)!] : [];
    find("LittleRoom").traverse((part) => {
      if (part.name === id || (slot === "rug" && part instanceof Mesh && part.userData.roomObject === "rug"))
        parts.push(part);
    });
    if (slot !== "curtain") return picture(parts, look);
    parts[0]!.getWorldPosition(rail.position);
    return picture([...parts, rail], look);
  }

  /** He himself at every age, all as large as he is, for phones that can't draw him. */
  function ages() {
    for (const stand of Object.values(stands)) stand.removeFromParent();
    wardrobe.wear({ outfit: { id: "Sailor" } });
    return ([3, 2, 1] as const).map((stage) => {
      pose({ clock: 0.9, calm: true, stage });
      if (stage === 3) return picture([duck], { yaw: 0.025, pitch: 0.085, fill: 0.98 }, 480);
      scene.traverse((part) => part instanceof Mesh && part.layers.set(0));
      duck.traverseVisible((part) => part.layers.set(shown));
      renderer.render(scene, camera);
      return smaller(renderer.domElement, 480);
    });
  }
  return { shoot, ages };
}

/** `wears` are whole things, so that the one who asks needs no list. */
export type StripWish = {
  label: string;
  action?: DuckAction;
  level?: number;
  wears?: Wears;
  hour?: number;
  /** From where, in radians from the front. */
  views?: number[];
  count?: number;
  seconds?: number;
  size?: [number, number];
  /** Closer, and what one looks at. */
  near?: number;
  high?: number;
  mood?: { tired?: number; hungry?: number; glad?: number };
  /** Seconds that aren't shown. What he walks to in the yard isn't, either. */
  from?: number;
  /** When she draws the rod, and when she lets go. */
  pull?: [number, number];
};
const isOutside = (action?: DuckAction) => !!action && ["fish", "slide", "explore"].includes(action.name);

/** What an animator looks at: moments of a movement in a row, from the front and from the side. */
export async function openStrips() {
  const find = await open();
  const scene = new Scene();
  const light = createLight(scene);
  const floor = new Mesh(new CircleGeometry(9, 48), new MeshStandardMaterial({ color: "#efcfa8", roughness: 0.9 }));
  floor.rotation.x = -Math.PI / 2;
  floor.position.y = -0.004;
  const calm = () => false;
  const duck = createDuck(find("Zolu"), { calm, voice: () => 0, hear() {} });
  const home = new Group();
  scene.add(floor, home.add(duck.root));
  const bed = find("LittleRoom").getObjectByName("Bed")!;
  scene.attach(bed);
  const quilt = createQuilt(scene);
  let [past, clock] = [0, 0];
  const pieces = gardenInPieces({ duck, home, tell() {}, hour: () => 11, calm, now: () => 1000 * clock });
  let piece = pieces.next();
  while (!piece.done) piece = pieces.next();
  const garden = piece.value;
  garden.plant([1, 2, 3]);
  const camera = new PerspectiveCamera(30, 1, 0.1, 65);
  const planner = createPlanner({ left: -3, right: 3, back: -2, front: 3 }, []);
  const paper = document.createElement("canvas");
  const brush = paper.getContext("2d")!;

  return function strip({
    label,
    action,
    level = 3,
    wears = { outfit: { id: "Sailor" } },
    hour = 11,
    views = [0, 1.35],
    count = 12,
    seconds = 3,
    size: [wide, tall] = [150, 170],
    near = 1,
    high = 1.18,
    mood = {},
    from = 0,
    pull,
  }: StripWish) {
    [paper.width, paper.height] = [wide * count, tall * views.length + 14];
    brush.fillStyle = hour > 18 ? "#a98f86" : "#fff8ee";
    brush.fillRect(0, 0, paper.width, paper.height);
    renderer.setSize(wide, tall, false);
    camera.aspect = wide / tall;
    for (let n = 0; n < 30; n++) light.update(0.2, lookAt(hour, false));
    duck.show(level, mood, wears);
    bed.visible = action?.name === "sleep" || action?.name === "wake";
    duck.at = bed.visible ? bedside : { x: 0, z: 0, yaw: 0 };
    const isOut = isOutside(action);
    if (isOut) void garden.enter();
    const pass = (to: number) => {
      for (; past < to; past += 1 / 30) {
        clock += 1 / 30;
        if (pull && past >= pull[0]) garden.play.pull("start");
        if (pull && past >= pull[1]) garden.play.pull("release");
        duck.update(1 / 30);
        if (isOut) garden.update(clock);
        quilt(duck.pose?.cover ?? 0);
      }
    };
    past = -0.1;
    pass(0);
    const plan = action && (isOut ? garden.play.planFor(action) : planFor(action, duck, planner));
    if (action && !plan) throw new Error(`${label}: he can't`);
    if (plan) void duck.play(plan);
    // In the yard he walks there first.
    while (isOut && duck.act === "walking") {
      past = -0.03;
      pass(0);
    }
    const [unit, front] = isOut ? [size, duck.at.yaw] : [1, 0];
    const far = (5.9 * unit) / near;
    // Trees don't stand in the way.
    camera.near = isOut ? 0.6 * far : 0.1;
    camera.updateProjectionMatrix();
    past = 0;
    pass(from);
    for (let moment = 0; moment < count; moment++) {
      const due = from + ((seconds - from) * (moment + 0.5)) / count;
      pass(due);
      const { x = 0, y = 0, z = 0 } = duck.pose ?? {};
      const target = new Vector3(x, high + (isOut ? duck.root.position.y + y : 0), z).multiplyScalar(unit);
      views.forEach((angle, n) => {
        camera.position.set(
          target.x + far * Math.sin(front + angle),
          target.y + far / 12,
          target.z + far * Math.cos(front + angle),
        );
        camera.lookAt(target);
        renderer.shadowMap.needsUpdate = true;
        renderer.render(isOut ? garden.scene : scene, camera);
        brush.drawImage(renderer.domElement, moment * wide, n * tall);
      });
      brush.fillStyle = "#6b2f1a";
      brush.font = "11px sans-serif";
      brush.fillText(`${moment ? "" : `${label}  `}${due.toFixed(2)}`, moment * wide + 4, paper.height - 3);
    }
    duck.stop();
    if (isOut) garden.leave();
    return paper.toDataURL("image/png");
  };
}

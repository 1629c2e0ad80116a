import { Mesh, MeshBasicMaterial, RingGeometry, type Object3D } from "three";
import type { Spot } from "./paths.ts";

/** Marks on the floor where she has sent him, until he is there or does something else. */
export function createDestinationRing(floor: Object3D) {
  const material = new MeshBasicMaterial({ color: "#fff2ce", transparent: true, depthWrite: false });
  const ring = new Mesh(new RingGeometry(0.13, 0.18, 40).rotateX(-Math.PI / 2), material);
  ring.visible = false;
  floor.add(ring);
  let goal: Spot | undefined;
  let time = 0;

  return {
    mesh: ring,
    /** `ground` is what he walks on, and measures in. */
    mark(ground: Object3D, spot: Spot | undefined) {
      [goal, time] = [spot, 0];
      ground.add(ring);
      ring.position.set(goal?.x ?? 0, 0.014, goal?.z ?? 0);
      ring.scale.setScalar(1 / ground.scale.x);
    },
    /** `heading` is where he is going now. */
    update(seconds: number, heading: Spot | undefined, calm: boolean) {
      time += seconds;
      ring.visible = !!goal && goal === heading;
      material.opacity = calm ? 0.8 : 0.57 + 0.21 * Math.sin(8 * time);
    },
  };
}

-- A room keeps its things, and its duck what he wears. Whatever else was once sent with them went to others' phones.
UPDATE "pet_homes" SET "layout" = (
  SELECT coalesce(jsonb_object_agg(key, value), '{}') FROM jsonb_each("layout")
  WHERE key IN ('rug', 'seat', 'scenery', 'bed', 'ambience', 'wall', 'floor', 'frame', 'curtain', 'computer', 'desk', 'plant', 'ornament')
    AND jsonb_typeof(value) = 'string'
) || jsonb_build_object('pet', (
  SELECT coalesce(jsonb_object_agg(key, value), '{}') FROM jsonb_each("layout" -> 'pet')
  WHERE key = 'stage'
    OR key IN ('outfit', 'hat', 'glasses', 'neck', 'pin', 'wings', 'hair', 'bag') AND jsonb_typeof(value) = 'string'
)) WHERE "layout" IS NOT NULL;
